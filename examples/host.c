/* Loads the library as an application does. */
#include <stdio.h>

#include "Tarnweld.h"

int main(void) {
    char version[16];
    if (!GetVersion(version, sizeof version)) return 1;
    printf("tarnweld %s\n", version);
    return 0;
}

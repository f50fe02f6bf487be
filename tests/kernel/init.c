/* The only program of an emulated machine. It runs the example driver as a part of itself, then loads it into the
 * kernel, and tells whether its own registers survive that. */
#include <fcntl.h>
#include <stdio.h>
#include <string.h>
#include <sys/reboot.h>
#include <sys/syscall.h>
#include <unistd.h>

extern int (*const load_driver)(void);

/* All floating-point and SIMD registers, as the processor stores them. */
struct registers {
  _Alignas(16) char bytes[512];
};

int main(void) {
  static struct registers before, after;
  const int driver = open("camera.ko", O_RDONLY);
  load_driver();

  __asm__ volatile("fxsave %0" : "=m"(before));
  const long failure = syscall(SYS_finit_module, driver, "", 0);
  __asm__ volatile("fxsave %0" : "=m"(after));

  if (failure) perror("The kernel refuses the driver");
  puts(memcmp(&before, &after, sizeof(before)) == 0 ? "registers kept" : "registers changed");
  fflush(stdout);
  return reboot(RB_AUTOBOOT);
}

/* The only program of an emulated machine. It runs the example driver as a part of itself, then loads it twice
 * into the kernel, and tells whether its own registers survive that. */
#include <fcntl.h>
#include <stdio.h>
#include <string.h>
#include <sys/reboot.h>
#include <sys/syscall.h>
#include <unistd.h>

extern int (*const load_driver)(void);
extern void (*const unload_driver)(void);

/* All floating-point and SIMD registers, as the processor stores them. */
struct registers {
  _Alignas(16) char bytes[512];
};

int main(void) {
  static struct registers before, after;
  const int driver = open("camera.ko", O_RDONLY);
  int failed = 0;
  load_driver();
  unload_driver();

  __asm__ volatile("fxsave %0" : "=m"(before));
  for (int i = 0; i < 2 && !failed; ++i)
    failed = syscall(SYS_finit_module, driver, "", 0) || syscall(SYS_delete_module, "camera", O_NONBLOCK);
  __asm__ volatile("fxsave %0" : "=m"(after));

  if (failed) {
    perror("The kernel refuses to load or unload the driver");
  } else {
    puts(memcmp(&before, &after, sizeof(before)) == 0 ? "registers kept" : "registers changed");
  }
  fflush(stdout);
  return reboot(RB_AUTOBOOT);
}

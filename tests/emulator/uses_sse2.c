/* Exits with 0 only where the processor can execute SSE2's paddq. */
int main(void) {
  __asm__("paddq %xmm0, %xmm0");
  return 0;
}

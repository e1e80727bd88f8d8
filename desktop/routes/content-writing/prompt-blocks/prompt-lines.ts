/** Lines that a prompt has only where they say something. */
export function when(condition: unknown, ...lines: (string | string[])[]): string[] {
  return condition ? lines.flat() : [];
}

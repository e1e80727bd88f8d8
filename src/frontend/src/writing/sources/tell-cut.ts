import { showToast } from '#lib/window/toast.js';

/** Of a text that is too long for a source, only the beginning was kept. */
export function tellCut(label: string, content: string, originalLength?: number): void {
  const whole = originalLength ? ` of ${originalLength.toLocaleString()}` : '';
  showToast(
    `“${label}” is too long for a source. Only its first ${content.length.toLocaleString()}${whole} characters count.`,
    10_000,
    'warning',
  );
}

import { createHash } from 'node:crypto';
import { normalizeText } from '#shared/memory/keystone-text.js';

export { normalizeText };

/** Equal for texts that state the same keystone. */
export function hashText(text: unknown): string {
  return createHash('sha1').update(normalizeText(text)).digest('hex');
}

import { createHash } from 'node:crypto';

/** No provider takes more, and the strictest of them wants a letter or an underscore at the beginning. */
const LONGEST_NAME = 64;
const MARK_LENGTH = 8;

/** The name under which models know a server's tool: many servers use dots, for which a provider refuses the request. */
export function toOfferedName(name: string): string {
  const plain = name.replace(/[^A-Za-z0-9_-]/g, '_').replace(/^(?=[^A-Za-z_])/, '_');
  if (plain.length <= LONGEST_NAME) return plain;
  // Long names often differ only at their end.
  const mark = createHash('sha256').update(name).digest('hex').slice(0, MARK_LENGTH);
  return `${plain.slice(0, LONGEST_NAME - MARK_LENGTH - 1)}_${mark}`;
}

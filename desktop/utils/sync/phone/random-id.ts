import { randomBytes } from 'node:crypto';

/** Letters, digits, "_" and "-", each worth six bits of chance. */
export function randomId(length: number): string {
  return randomBytes(length).toString('base64url').slice(0, length);
}

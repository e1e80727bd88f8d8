/** Shorter texts are no keys, and masking them would garble ordinary words. */
const MIN_SECRET_LENGTH = 6;

/** Takes keys out of a text that goes to the screen, to a log or into memory. */
export function scrubSecrets(text: string, secrets: readonly string[]): string {
  return secrets
    .filter((secret) => secret.length >= MIN_SECRET_LENGTH)
    .reduce((scrubbed, secret) => scrubbed.replaceAll(secret, '[key]'), text);
}

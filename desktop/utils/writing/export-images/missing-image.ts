import { parseInternalImageSource } from './internal-source.js';

/** What a document says in the place of a picture that could not be had, so that nobody sends it off without noticing. */
export function noteMissingImage(description: string, source: string): string {
  const name = description || nameFile(source);
  return name ? `[Image not available: ${name}]` : '[Image not available]';
}

function nameFile(source: string): string {
  const path = parseInternalImageSource(source)?.filePath;
  if (path) return path.split('/').at(-1)!;
  return /^https?:/i.test(source) && URL.canParse(source) ? new URL(source).host : '';
}

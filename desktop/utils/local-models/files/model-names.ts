const MODEL = /\.gguf$/i;
const PROJECTOR = /\.mmproj\.gguf$|^mmproj.*\.gguf$/i;
const PART = /^(?<base>.*)-(?<part>\d{5})-of-(?<total>\d{5})\.gguf$/i;

/** Names come from requests and old settings: only their last part counts, so that none leads out of the folder. */
export function toFileName(name: unknown): string {
  return typeof name === 'string' ? (name.split(/[/\\]/).at(-1) ?? '') : '';
}

/** Projectors are what a model sees pictures through, and no models. */
export function isModelFile(name: string): boolean {
  return MODEL.test(name) && !PROJECTOR.test(name);
}

export function projectorOf(filename: string): string {
  return `${filename}.mmproj.gguf`;
}

/** A large model may come in several files. */
export function parsePart(filename: string): { base: string; part: string; total: string } | null {
  const { base, part, total } = PART.exec(filename)?.groups ?? {};
  return base !== undefined && part && total ? { base, part, total } : null;
}

/** All files of the model to which this one belongs, there or not. */
export function listParts(filename: string): string[] {
  const parsed = parsePart(filename);
  if (!parsed) return [filename];
  const { base, total } = parsed;
  const extension = filename.slice(-'.gguf'.length);
  return Array.from({ length: Number(total) }, (_, index) => {
    return `${base}-${String(index + 1).padStart(5, '0')}-of-${total}${extension}`;
  });
}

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

export function namePart(filename: string, part: number, total: number): string {
  const base = parsePart(filename)?.base ?? filename.replace(MODEL, '');
  const write = (count: number) => String(count).padStart(5, '0');
  return `${base}-${write(part)}-of-${write(total)}.gguf`;
}

/** All files of a model, by the name of one of them. */
export function listParts(filename: string): string[] {
  const total = Number(parsePart(filename)?.total ?? 0);
  if (total < 2) return [filename];
  return Array.from({ length: total }, (_, index) => namePart(filename, index + 1, total));
}

/** Whether both are files of one model. */
export function isSameModel(filename: string, other: string): boolean {
  const [one, two] = [parsePart(filename), parsePart(other)];
  return one && two ? one.base === two.base && one.total === two.total : filename === other;
}

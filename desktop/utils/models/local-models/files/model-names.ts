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

/** Whether both are files of one model. */
export function isSameModel(filename: string, other: string): boolean {
  const [one, two] = [parsePart(filename), parsePart(other)];
  return one && two ? one.base === two.base && one.total === two.total : filename === other;
}

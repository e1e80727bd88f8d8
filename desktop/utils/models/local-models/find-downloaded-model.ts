import type { DownloadedModel } from './local-inference-types.js';

/** By its file or by the name that it is shown under. Part of a file's name comes last: it may fit other files too. */
export function findDownloadedModel(models: DownloadedModel[], wanted: string): DownloadedModel | undefined {
  const lowerCase = wanted.toLowerCase();
  return (
    models.find(({ filename }) => filename.toLowerCase() === lowerCase) ??
    models.find(({ name }) => name === wanted) ??
    models.find(({ filename }) => filename.toLowerCase().includes(lowerCase))
  );
}

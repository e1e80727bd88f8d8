import type {
  LocalModelInfo,
  LocalModelStatus,
  RecommendedModel,
} from '../../../shared/models/local-models.js';

const COMFORTABLE_CONTEXT = 8192;

export function formatModelSize(sizeMB: number): string {
  return sizeMB < 1024 ? `${sizeMB} MB` : `${(sizeMB / 1024).toFixed(1)} GB`;
}

/** Whether memory, and not the model itself, keeps the context window small. */
export function needsContextWarning({ contextSize, trainContextSize }: LocalModelStatus): boolean {
  if (typeof contextSize !== 'number') return false;
  if (trainContextSize && contextSize >= trainContextSize) return false;
  return contextSize < COMFORTABLE_CONTEXT;
}

export function isDownloaded(entry: RecommendedModel, models: LocalModelInfo[]): boolean {
  const filenames = models.map(({ filename }) => filename.toLowerCase());
  if (entry.expectedFilename) return filenames.includes(entry.expectedFilename.toLowerCase());
  const uri = entry.uri.toLowerCase();
  const name = entry.name.toLowerCase().replace(/\s+/g, '-');
  return filenames.some((filename) => uri.includes(filename.replace('.gguf', '')) || filename.includes(name));
}

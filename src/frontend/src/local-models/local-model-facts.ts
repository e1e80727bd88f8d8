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

/** A model's weights and the text it is working on, compared with the weights alone. */
const MEMORY_PER_WEIGHT = 1.45;

/** The first of the recommended models that this computer has the memory for; without a GPU, the smallest is quickest. */
export function findFittingModel(
  entries: readonly RecommendedModel[],
  status: Pick<LocalModelStatus, 'gpu' | 'vram'>,
): RecommendedModel | undefined {
  const memoryMB = status.gpu ? (status.vram?.totalMB ?? 0) : 0;
  const smallest = entries.toSorted((a, b) => a.sizeMB - b.sizeMB)[0];
  return entries.find(({ sizeMB }) => sizeMB * MEMORY_PER_WEIGHT <= memoryMB) ?? smallest;
}

import { shortLocalModelName } from '#lib/words/model-names.js';
import type { LocalModelInfo, LocalModelStatus, RecommendedModel } from '#shared/models/local-models.js';
import type { Hardware } from './use-hardware.js';

const COMFORTABLE_CONTEXT = 8192;
/** Four words of English take about five tokens or a little more, and a page holds some 400 words. */
const TOKENS_PER_PAGE = 530;

export function formatModelSize(sizeMB: number): string {
  return sizeMB < 1024 ? `${sizeMB} MB` : `${(sizeMB / 1024).toFixed(1)} GB`;
}

export function countPages(tokens: number): number {
  return Math.max(1, Math.round(tokens / TOKENS_PER_PAGE));
}

/** The name of a model as it was offered under; others go by their files. */
export function nameLocalModel(filename: string, recommended: readonly RecommendedModel[]): string {
  const entry = recommended.find(
    ({ expectedFilename }) => expectedFilename?.toLowerCase() === filename.toLowerCase(),
  );
  if (entry) return entry.name;
  // How its numbers are rounded tells most people nothing.
  return shortLocalModelName(filename)
    .replace(/ \(.*\)$|[.-](?:I?Q\d\w*|B?F16|F32)$/i, '')
    .replaceAll('-', ' ');
}

/** The name for an id such as "local:qwen.gguf", by which other screens choose models. */
export function nameLocalModelId(id: string): string {
  return nameLocalModel(id.replace(/^local:/, ''), []);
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

/** Whether a model has come without the file by which it sees images: its download may fail alone. */
export function lacksProjector(
  entry: RecommendedModel,
  models: readonly Pick<LocalModelInfo, 'filename' | 'vision'>[],
): boolean {
  const filename = entry.mmprojUri && entry.expectedFilename?.toLowerCase();
  return models.some((model) => !model.vision && model.filename.toLowerCase() === filename);
}

/** A model's weights and the text it is working on, compared with the weights alone. */
const MEMORY_PER_WEIGHT = 1.45;

/** The first of the recommended models that this computer has the memory for; without a GPU, the smallest is quickest. */
export function findFittingModel(
  entries: readonly RecommendedModel[],
  hardware: Pick<Hardware, 'gpu' | 'vram'>,
): RecommendedModel | undefined {
  const memoryMB = hardware.gpu ? (hardware.vram?.totalMB ?? 0) : 0;
  const smallest = entries.toSorted((a, b) => a.sizeMB - b.sizeMB)[0];
  return entries.find(({ sizeMB }) => sizeMB * MEMORY_PER_WEIGHT <= memoryMB) ?? smallest;
}

export type Fit = 'well' | 'slowly' | 'not at all';

/** On a processor alone, larger models than this write slower than people read. */
const QUICK_WITHOUT_GPU_MB = 2000;
/** The system and other programs need the rest. */
const USABLE_MEMORY = 0.75;

export function judgeFit(
  { sizeMB }: Pick<RecommendedModel, 'sizeMB'>,
  { gpu, vram, memoryMB }: Hardware,
): Fit {
  const neededMB = sizeMB * MEMORY_PER_WEIGHT;
  if (gpu && neededMB <= (vram?.totalMB ?? 0)) return 'well';
  if (memoryMB && neededMB > memoryMB * USABLE_MEMORY) return 'not at all';
  return sizeMB <= QUICK_WITHOUT_GPU_MB ? 'well' : 'slowly';
}

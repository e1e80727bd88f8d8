import type { ContextMetrics } from '../node-data.js';
import { findModelName } from './model-names.js';

const DEFAULT_MODEL = 'claude-sonnet-4-20250514';

/** How many characters a model can take in. */
const MODEL_CHAR_CAPACITY: ReadonlyMap<string, number> = new Map([
  [DEFAULT_MODEL, 800_000],
  ['claude-opus-4-20250514', 800_000],
  ['claude-3-5-sonnet-20241022', 800_000],
  ['claude-3-5-haiku-20241022', 800_000],
  ['gpt-4o', 512_000],
  ['gpt-4o-mini', 512_000],
  ['gpt-4-turbo', 512_000],
  ['gpt-4', 32_768],
  ['gpt-3.5-turbo', 65_536],
  ['gemini-2.5-flash', 4_194_304],
  ['gemini-1.5-flash', 4_194_304],
  ['gemini-1.5-pro', 8_388_608],
]);

const LEVELS: [below: number, colour: string][] = [
  [25, '#10B981'],
  [50, '#F59E0B'],
  [75, '#EF4444'],
];

/** The figures of the context meter. */
export function describeContextUsage({ payloadSize, modelName = DEFAULT_MODEL }: Partial<ContextMetrics>) {
  const size = payloadSize ?? 0;
  const capacity = MODEL_CHAR_CAPACITY.get(modelName) ?? MODEL_CHAR_CAPACITY.get(DEFAULT_MODEL)!;
  const percent = Math.round((size / capacity) * 100);
  return {
    percent,
    colour: LEVELS.find(([below]) => percent < below)?.[1] ?? '#7C2D12',
    size: formatSize(size),
    model: findModelName(modelName) ?? modelName,
  };
}

function formatSize(chars: number): string {
  if (chars < 1024) return `${chars} chars`;
  return chars < 1024 * 1024
    ? `${(chars / 1024).toFixed(1)}K chars`
    : `${(chars / 1024 / 1024).toFixed(1)}M chars`;
}

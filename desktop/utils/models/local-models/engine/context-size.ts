const SMALLEST = 2048;
const LARGEST = 32_768;
const STEP = 256;
/** High enough for every architecture. */
const BYTES_PER_TOKEN = 256 * 1024;
/** Stays free for what llama.cpp computes with. */
const HEADROOM_BYTES = 1024 ** 3;
/** For the marks between the messages, and those around tools. */
const FORMATTING_TOKENS = 1024;
const ROOM_FOR_TOOL_RESULTS = 16_384;

type ContextNeed = {
  promptTokens: number;
  responseTokens: number;
  /** Leaves room for what tools will answer. */
  isGenerous?: boolean;
  trainContextSize: number;
  /** Null when nobody knows. */
  freeBytes: number | null;
};

/** How many tokens a context takes: as few as will do, since each holds memory from the first moment. */
export function chooseContextSize({
  promptTokens,
  responseTokens,
  isGenerous = false,
  trainContextSize,
  freeBytes,
}: ContextNeed): number {
  const needed = promptTokens + responseTokens + FORMATTING_TOKENS;
  const desired = isGenerous ? Math.max(needed, promptTokens + ROOM_FOR_TOOL_RESULTS) : needed;
  const affordable = freeBytes === null ? LARGEST : Math.max(0, freeBytes - HEADROOM_BYTES) / BYTES_PER_TOKEN;
  const size = Math.min(desired, LARGEST, trainContextSize || LARGEST, affordable);
  return Math.max(SMALLEST, Math.floor(size / STEP) * STEP);
}

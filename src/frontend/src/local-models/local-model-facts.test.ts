/*
 * Pins down the rules by which models are named, sized, matched with files and judged against the
 * hardware. The functions are pure, so each table row holds the input and the expected answer,
 * with many values placed right beside a limit.
 */
import { expect, test } from 'vitest';
import {
  findFittingModel,
  formatModelSize,
  isDownloaded,
  judgeFit,
  nameLocalModel,
  needsContextWarning,
} from './local-model-facts.js';

test.each([
  [1023, '1023 MB'],
  [1024, '1.0 GB'],
  [5680, '5.5 GB'],
])('%i MB read as %s', (sizeMB, text) => {
  expect(formatModelSize(sizeMB)).toBe(text);
});

// A window as large as the model was trained for does not warn, however small, and neither does
// one of exactly 8192. An unknown training size leaves just that limit to decide; an unknown
// window never warns.
test.each([
  [4096, 4096, false],
  [4096, 32768, true],
  [8192, 32768, false],
  [4096, null, true],
  [null, 4096, false],
])('a window of %s tokens for a model trained for %s warns: %s', (contextSize, trainContextSize, warns) => {
  const status = { gpu: false, vram: null, loaded: true, loadLocalModelOnStartup: false } as const;
  expect(needsContextWarning({ ...status, contextSize, trainContextSize })).toBe(warns);
});

// A known file name must match in full, apart from case. Without one, "small-gguf" is found inside
// the address, or "small-model", made from the name with its double space, inside the file name.
test.each([
  ['hf_org_Small.Q4.gguf', 'HF_org_small.q4.gguf', true],
  ['hf_org_Small.Q4.gguf', 'hf_org_Small.Q8.gguf', false],
  [null, 'small-gguf.gguf', true],
  [null, 'my-small-model-q4.gguf', true],
  [null, 'another.gguf', false],
])('an entry that becomes %s counts as downloaded beside %s: %s', (expectedFilename, filename, isThere) => {
  const entry = {
    name: 'Small  Model',
    uri: 'hf:org/Small-GGUF:Q4',
    sizeMB: 1,
    purpose: '',
    description: '',
    tags: [],
  };
  const model = { filename, name: '', architecture: '', sizeMB: 1, parameterCount: null, isLoaded: false };
  expect(isDownloaded({ ...entry, expectedFilename }, [{ ...model, vision: false }])).toBe(isThere);
});

// Needs are sizes times 1.45: 5680 MB needs 8236 and just misses 8192, so "middle" with 7221 is
// taken. At 24,576 even "huge" fits with 24,215, but "best" stands earlier in the list.
test.each([
  [false, 0, 'small'],
  ['cuda', 4096, 'small'],
  ['cuda', 8192, 'middle'],
  ['metal', 24_576, 'best'],
])('on a computer with GPU %s and %i MB for it, %s comes first', (gpu, totalMB, name) => {
  const entries = Object.entries({ best: 5680, middle: 4980, small: 1280, huge: 16_700 }).map(
    ([name, sizeMB]) => ({
      name,
      uri: '',
      sizeMB,
      purpose: '',
      description: '',
      tags: [],
      expectedFilename: null,
    }),
  );
  const vram = { totalMB, usedMB: 0, freeMB: totalMB };
  expect(findFittingModel(entries, { gpu: gpu as string | false, vram })?.name).toBe(name);
});

// 16,464 MB needs about 23,873. That fits a GPU with 24,576, whatever the main memory; otherwise
// it must stay within three quarters of main memory, 48,000 of 64,000 but 12,000 of 16,000.
test.each([
  [{ gpu: 'cuda', vram: 24_576, memoryMB: 16_000 }, 16_464, 'well'],
  [{ gpu: 'cuda', vram: 8192, memoryMB: 64_000 }, 16_464, 'slowly'],
  [{ gpu: false, vram: 0, memoryMB: 16_000 }, 1280, 'well'],
  [{ gpu: false, vram: 0, memoryMB: 16_000 }, 5680, 'slowly'],
  [{ gpu: false, vram: 0, memoryMB: 16_000 }, 16_464, 'not at all'],
] as const)('on %j a model of %i MB runs %s', ({ gpu, vram, memoryMB }, sizeMB, fit) => {
  const status = { gpu, memoryMB, vram: { totalMB: vram, usedMB: 0, freeMB: vram } };
  expect(judgeFit({ sizeMB }, status)).toBe(fit);
});

test.each([
  ['SmolLM2-135M-Instruct.Q4_1.gguf', 'SmolLM2 135M Instruct'],
  ['hf_maker_Llama-3.2-3B.q4_K_M.gguf', 'Llama 3.2 3B'],
  ['Mistral-7B-f16.gguf', 'Mistral 7B'],
])('the file %s is called %s', (filename, name) => {
  expect(nameLocalModel(filename, [])).toBe(name);
});

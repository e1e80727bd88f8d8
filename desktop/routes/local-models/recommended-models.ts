/*
 * Holds the catalog of models offered for download and derives from each address the file name
 * that the download will have. The address is the key to everything: the file name is computed
 * from it once, when the module loads, and findCuratedDownload looks entries up by it. Changing an
 * address therefore changes both the expected name and which requests count as curated.
 */
import type { RecommendedModel } from '#shared/models/local-models.js';
import { MMPROJ_HOST_ALLOWLIST } from '../../utils/models/local-models/model-uri-policy.js';

/**
 * Leaves out the file name so that no entry can state one by hand that disagrees with its address.
 */
type CatalogEntry = Omit<RecommendedModel, 'expectedFilename'>;

/**
 * The host is the first one on the allowlist, so reordering that list changes this address, and an
 * empty list would put the word undefined in its place.
 */
const VISION_PROJECTOR = `https://${MMPROJ_HOST_ALLOWLIST[0]}/unsloth/Qwen3-VL-8B-Instruct-GGUF/resolve/main/mmproj-F16.gguf`;

/**
 * The order here is the order in which the models are served. An entry without mmprojUri is
 * downloaded without a projector.
 */
const CATALOG: readonly CatalogEntry[] = [
  {
    name: 'Qwen 3.5 9B',
    uri: 'hf:unsloth/Qwen3.5-9B-GGUF:Q4_K_M',
    sizeMB: 5680,
    purpose: 'The best all-rounder: writes, explains, and works with your notes.',
    description:
      'Top of the current Qwen 3.5 dense lineup and the best all-round local model here: native tool calling, 256K context, Apache 2.0. Fits a 12GB GPU at Q4_K_M. Best default as of 0.9.6.',
    tags: ['tool-calling', 'recommended', 'latest'],
  },
  {
    name: 'Qwen3-VL 8B (Vision)',
    uri: 'hf:unsloth/Qwen3-VL-8B-Instruct-GGUF:Q4_K_M',
    sizeMB: 6200,
    purpose: 'An all-rounder that also reads the text in pictures.',
    description:
      'Includes a paired vision projector for future verified local vision support. In V1 it runs as a local text model with native tool calling and reads image text through the existing on-device OCR fallback.',
    tags: ['vision', 'tool-calling', 'recommended', 'latest'],
    vision: true,
    mmprojUri: VISION_PROJECTOR,
  },
  {
    name: 'Gemma 4 E4B Instruct',
    uri: 'hf:unsloth/gemma-4-E4B-it-GGUF:Q4_K_M',
    sizeMB: 4980,
    purpose: 'At home in many languages.',
    description:
      "Google's latest open line (Apr 2026), Apache 2.0. Strong multilingual coverage with native function calling. ~5GB at Q4_K_M on 8GB VRAM — the pick when multilingual breadth matters.",
    tags: ['multilingual', 'tool-calling', 'latest'],
  },
  {
    name: 'Qwen 3.5 4B',
    uri: 'hf:unsloth/Qwen3.5-4B-GGUF:Q4_K_M',
    sizeMB: 2740,
    purpose: 'Good enough for everyday questions.',
    description:
      'Current-line 4B sweet spot: fast local agent loops, native tool calling, Apache 2.0. Fits 8GB VRAM with headroom.',
    tags: ['small', 'fast', 'tool-calling'],
  },
  {
    name: 'Qwen 3.5 2B',
    uri: 'hf:unsloth/Qwen3.5-2B-GGUF:Q4_K_M',
    sizeMB: 1280,
    purpose: 'The quickest. For short questions and simple texts.',
    description:
      'Lightweight current-gen pick (~1.3GB) for 8GB VRAM or even CPU that still retains native tool calling. Replaces the older Qwen 3 1.7B.',
    tags: ['lightweight', 'fast', 'tool-calling'],
  },
  {
    name: 'Qwen 3.5 27B',
    uri: 'hf:unsloth/Qwen3.5-27B-GGUF:Q4_K_M',
    sizeMB: 16_700,
    purpose: 'Thinks things through. Needs a very large graphics card.',
    description:
      'Power pick for high-VRAM rigs (~24GB at Q4_K_M): the strongest local option here, same Qwen 3.5 tool-calling line. Use partial GPU offload on smaller cards.',
    tags: ['power', '24GB-VRAM', 'tool-calling'],
  },
  {
    name: 'Qwen 3.8 27B',
    uri: 'hf:unsloth/Qwen3.8-27B-GGUF:Q4_K_M',
    sizeMB: 16_464,
    purpose: 'The newest and most able. Needs a very large graphics card.',
    description:
      'Newest Qwen open line and the strongest local model offered here. Needs a high-end machine: ~16.5GB of weights at Q4_K_M, so 24GB of VRAM is the comfortable target once context is allocated. Smaller cards can still run it with partial GPU offload, more slowly. Native tool calling, Apache 2.0.',
    tags: ['power', '24GB-VRAM', 'tool-calling', 'latest'],
  },
];

/**
 * The mapping runs while the module loads, so the catalog has to stand above it. The function it
 * calls may stand below, since function declarations are hoisted.
 */
export const RECOMMENDED_MODELS: readonly RecommendedModel[] = CATALOG.map((entry) => ({
  ...entry,
  expectedFilename: expectedFilenameFromHfUri(entry.uri),
}));

/** Its projectors are too new to be recommended: whoever wants one names it. */
const WITHOUT_FIXED_PROJECTOR = 'hf:unsloth/Qwen3.8-27B-GGUF:Q4_K_M';

/** The models that are always downloaded with their own projector or none, whatever the request names. */
export function findCuratedDownload(uri: string): { mmprojUri?: string } | undefined {
  // The address must match exactly, including case and the part after the last colon. An entry
  // without mmprojUri is not the same as undefined: the first is a curated model that has no
  // projector, the second is not curated at all. The excluded address is still recommended, yet
  // gives undefined here.
  return CATALOG.find((entry) => entry.uri === uri && uri !== WITHOUT_FIXED_PROJECTOR);
}

/** The name that the download will give to the file. */
function expectedFilenameFromHfUri(uri: string): string | null {
  // All three parts are required. An address without the last one, such as hf:org/Tiny-GGUF, does
  // not match, and the empty array then leaves each part undefined, which gives null.
  const [, org, repo, quant] = /^hf:([^/:]+)\/([^/:]+):([^:]+)$/.exec(uri) ?? [];
  // For example, hf:org/Tiny-GGUF:Q4_K_M becomes hf_org_Tiny.Q4_K_M.gguf. The suffix is dropped
  // only at the end of the name, in upper or lower case.
  return org && repo && quant ? `hf_${org}_${repo.replace(/-GGUF$/i, '')}.${quant}.gguf` : null;
}

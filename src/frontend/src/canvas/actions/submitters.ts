import { MODEL_FAMILIES, type ModelFamily, mapFamilies, mapFamilyNodes } from '#shared/models/catalog.js';

type SubmitterName = `submit${ModelFamily}Stream` | 'submitLocalChatStream' | 'submitLumoraInput';

/** Which action sends a message from an input node; roundtables are missing, as they need a configuration. */
export const SUBMITTERS_BY_NODE_TYPE: Readonly<Record<string, SubmitterName>> = {
  ...mapFamilyNodes('Input', (_provider, id) => `submit${MODEL_FAMILIES[id]}Stream` as const),
  localChatInput: 'submitLocalChatStream',
  // The older name of the same node.
  localInput: 'submitLocalChatStream',
  lumoraInput: 'submitLumoraInput',
};

export const SUBMITTERS_BY_PROVIDER: Readonly<Record<string, SubmitterName>> = {
  ...mapFamilies((_provider, id) => `submit${MODEL_FAMILIES[id]}Stream` as const),
  local: 'submitLocalChatStream',
};

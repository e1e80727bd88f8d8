import { FAMILY_KEYS, type FamilyKey, mapFamilyNodes } from '../models/catalog.js';
import { listNodeTypes } from './node-kinds.js';

export type ChatProvider = FamilyKey | 'local' | 'lumora';

export const NODE_TYPE_PROVIDER: Readonly<Record<string, ChatProvider>> = {
  ...mapFamilyNodes('Input', (_provider, id) => FAMILY_KEYS[id]),
  ...mapFamilyNodes('Response', (_provider, id) => FAMILY_KEYS[id]),
  localChatInput: 'local',
  localChatResponse: 'local',
  lumoraInput: 'lumora',
  lumoraResponse: 'lumora',
  enhancedLumoraInput: 'lumora',
  enhancedLumoraResponse: 'lumora',
};

const chatTypes = Object.keys(NODE_TYPE_PROVIDER);

export const CHAT_INPUT_TYPES: ReadonlySet<string> = new Set(
  chatTypes.filter((type) => type.endsWith('Input')),
);
export const CHAT_RESPONSE_TYPES: ReadonlySet<string> = new Set(
  chatTypes.filter((type) => type.endsWith('Response')),
);

/** All that hold a message to models: that of an orchestrator goes to several at once, and it is of none of their types. */
export const QUESTION_TYPES: ReadonlySet<string> = new Set([...CHAT_INPUT_TYPES, 'orchestratorInput']);

export const TOOL_NODE_TYPES: ReadonlySet<string> = new Set(listNodeTypes(({ role }) => role === 'tool'));

export const CONTEXT_NODE_TYPES: ReadonlySet<string> = new Set(
  listNodeTypes(({ role }) => role === 'context'),
);

export const IMAGE_NODE_TYPES: ReadonlySet<string> = new Set(listNodeTypes(({ role }) => role === 'image'));

/** Nodes of the user's own making have this and the id of their definition as their type. */
export const CUSTOM_NODE_PREFIX = 'customNode-';

import { AI_SOURCE_LABELS } from '../chat/provenance-line.js';
import { isOwnName } from '../memory/own-name.js';
import { mapFamilies } from '../models/catalog.js';
import { type JsonRecord, ownValue, textOf } from '../values/unknown-values.js';
import type { ChatProvider } from './node-families.js';

type InputNode = { id?: string; type?: unknown; data: JsonRecord };

export const USER = 'user';
const ASSISTANT = 'lumora-orchestrator';
const UNKNOWN_AI = 'unknown-ai';

const MODELS: Record<ChatProvider, string> = {
  ...mapFamilies(({ family }) => family),
  local: 'Local model',
  lumora: 'Lumora',
};

/** All but the user, as the user reads them. */
const NAMES: Record<string, string> = {
  ...MODELS,
  [ASSISTANT]: 'Lumora',
  'external-mcp': 'Outside agent',
  'external-ai': 'Outside agent',
  'mcp-agent': 'Agent',
  'auto-extracted': 'Kestrelbay',
  [UNKNOWN_AI]: 'Another model',
};

/** The palette of early versions named no author, and gave its nodes such ids; those of the assistant always had one. */
const EARLY_PALETTE_ID = /^(?:branch_)*[\w-]{6}(?:_[\w-]{4}|-copy-\d+)*$/;

/**
 * Who wrote the message that an input node holds, from its field `source`: "user", the provider of a model whose answer was
 * sent on, or one of the sources of provenance lines.
 */
export function readAuthor({ id = '', type, data }: InputNode): string {
  const source = textOf(data.source);
  if (type !== 'orchestratorInput') return Object.hasOwn(NAMES, source) ? source : USER;
  return source || (EARLY_PALETTE_ID.test(id) ? USER : ASSISTANT);
}

/** For the user to read; undefined for the user's own messages. */
export function nameAuthor(author: string): string | undefined {
  return author === USER ? undefined : (ownValue(NAMES, author) ?? NAMES[UNKNOWN_AI]);
}

/** Who asked, by the tag `actor:` of a memory. Programs outside write there whatever they call themselves. */
export function readActor(actor: string | undefined): string {
  if (actor === undefined || isOwnName(actor)) return USER;
  return Object.hasOwn(NAMES, actor) ? actor : UNKNOWN_AI;
}

/** As memories name the author in their tag `actor:`, and requests in their header; undefined for the user. */
export function actorOf(author: string): string | undefined {
  if (author === USER) return undefined;
  return Object.hasOwn(AI_SOURCE_LABELS, author) ? author : UNKNOWN_AI;
}

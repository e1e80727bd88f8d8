import { getJson } from '#lib/server/api.js';
import type { CanvasEdge, CanvasNode, SavedGraph } from '#shared/graph/graph-records.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import {
  CLOUD_PROVIDERS,
  type CloudProvider,
  FAMILY_KEYS,
  type ModelProvider,
  mapProviders,
} from '#shared/models/catalog.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import type { ProvidersAnswer } from '#shared/models/provider-health.js';
import { newThreadId } from '#shared/values/random-id.js';
import { NODE_KIND_THEME } from '../graph/node-themes.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { placeBelow, placeFirst } from '../layout/place-in-talk.js';
import { readContextProfile } from './context-profile.js';

const FIRST_INPUT_ID = 'chat-input-1';

/** Joins what a conversation begins with to its first message. */
export const CONTEXT_EDGE = {
  sourceHandle: null,
  targetHandle: null,
  type: 'default',
  style: { stroke: NODE_KIND_THEME.context.accent, strokeWidth: 2 },
  data: { contextAware: true },
};

/** Shown when there is no graph to open, or when the starting graph cannot be built. */
export const DEFAULT_GRAPH_NODES: CanvasNode[] = [
  {
    id: 'profile-context-1',
    type: 'profileContext',
    position: { x: 50, y: 50 },
    data: { label: 'Profile Context', status: 'idle' },
  },
  {
    id: FIRST_INPUT_ID,
    type: 'lumoraInput',
    position: { x: 600, y: 50 },
    ...INPUT_NODE_SIZE,
    style: INPUT_NODE_SIZE,
    data: { label: 'Chat with Lumora...', threadId: newThreadId() },
  },
];

export const DEFAULT_GRAPH_EDGES: CanvasEdge[] = [
  {
    ...CONTEXT_EDGE,
    id: 'user-context-to-chat',
    source: 'profile-context-1',
    target: FIRST_INPUT_ID,
  },
];

const FIRST_INPUTS: Record<ModelProvider, { type: string; label: string }> = {
  ...mapProviders(({ family }, id) => ({
    type: `${FAMILY_KEYS[id]}Input`,
    label: `Chat with ${family}...`,
  })),
  local: { type: 'localChatInput', label: 'Chat with Local AI...' },
};

/** What a new project opens with: the user's profile, joined to a chat with the provider that they prefer. */
export async function buildDefaultGraph(): Promise<SavedGraph> {
  const { type, label } = await chooseFirstInput();
  const data = await readContextProfile();
  const profile: CanvasNode = {
    id: 'context-profile-1',
    type: 'contextProfile',
    position: placeFirst({ getNodes: () => [] }, INPUT_NODE_SIZE),
    style: { width: TALK_WIDTH },
    data,
  };
  const position = placeBelow({ getNodes: () => [profile] }, profile, INPUT_NODE_SIZE);
  const input = {
    id: FIRST_INPUT_ID,
    type,
    position,
    ...INPUT_NODE_SIZE,
    style: INPUT_NODE_SIZE,
    data: { label },
  };
  return {
    nodes: [profile, input],
    edges: [
      {
        ...CONTEXT_EDGE,
        id: 'context-profile-to-chat',
        source: 'context-profile-1',
        target: FIRST_INPUT_ID,
      },
    ],
  };
}

/** With a provider that has no key, the first message of a new user would fail: then any other that has one serves. */
async function chooseFirstInput() {
  const [preferred, withKey] = await Promise.all([findPreferredProvider(), findProvidersWithKey()]);
  const isUsable = preferred === 'local' || withKey.includes(preferred);
  return FIRST_INPUTS[isUsable ? preferred : (withKey[0] ?? preferred)];
}

async function findPreferredProvider(): Promise<ModelProvider> {
  const info = await getJson<ModelInfo>('/api/model-info').catch(() => null);
  return info?.provider ?? 'openai';
}

async function findProvidersWithKey(): Promise<CloudProvider[]> {
  const health = await getJson<ProvidersAnswer>('/api/health/providers').catch(() => null);
  return CLOUD_PROVIDERS.filter((id) => health?.providers[id].hasKey);
}

import type { CanvasEdge, CanvasNode, SavedGraph } from '../../../../shared/graph/graph-records.js';
import { newThreadId } from '../../../../shared/graph/random-id.js';
import { ownValue } from '../../../../shared/records.js';
import { getJson } from '../../lib/api.js';
import { isBuilt } from '../../lib/features.js';
import { readContextProfile } from './context-profile.js';

const CONTEXT_EDGE = {
  target: 'chat-input-1',
  sourceHandle: null,
  targetHandle: null,
  type: 'default',
  style: { stroke: '#4299E1', strokeWidth: 2 },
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
    id: 'chat-input-1',
    type: 'lumoraInput',
    position: { x: 600, y: 50 },
    width: 520,
    height: 285,
    style: { width: 520, height: 285 },
    data: { label: 'Chat with Lumora...', threadId: newThreadId() },
  },
];

export const DEFAULT_GRAPH_EDGES: CanvasEdge[] = [
  { ...CONTEXT_EDGE, id: 'user-context-to-chat', source: 'profile-context-1' },
];

const FIRST_INPUTS: Record<string, { type: string; label: string }> = {
  anthropic: { type: 'claudeInput', label: 'Chat with Claude...' },
  google: { type: 'geminiInput', label: 'Chat with Gemini...' },
  local: { type: 'localChatInput', label: 'Chat with Local AI...' },
};
const GPT_INPUT = { type: 'gptInput', label: 'Chat with GPT...' };

/** The first nodes stand at the left, below the bars: the answers come at their right. */
const START_VIEWPORT = { x: -902, y: -8, zoom: 0.9 };

/** What a new project opens with: the user's profile, joined to a chat with the provider that they prefer. */
export async function buildDefaultGraph(): Promise<SavedGraph> {
  const { type, label } = await chooseFirstInput();
  const input = { id: 'chat-input-1', type, position: { x: 1420, y: 220 }, data: { label } };
  if (!isBuilt('contextProfile')) return { nodes: [input], edges: [] };

  const data = await readContextProfile();
  return {
    nodes: [{ id: 'context-profile-1', type: 'contextProfile', position: { x: 1020, y: 220 }, data }, input],
    edges: [{ ...CONTEXT_EDGE, id: 'context-profile-to-chat', source: 'context-profile-1' }],
    viewport: START_VIEWPORT,
  };
}

async function chooseFirstInput() {
  try {
    const { provider } = await getJson<{ provider?: unknown }>('/api/model-info');
    return ownValue(FIRST_INPUTS, String(provider).toLowerCase()) ?? GPT_INPUT;
  } catch {
    return GPT_INPUT;
  }
}

import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { isRecord, type JsonRecord, ownValue } from '#shared/values/unknown-values.js';

type NodeKind = {
  /** Stands for what its user has called a node. */
  name: string;
  /** The fields in which the user chooses among what the program offers. */
  settings?: readonly string[];
  /** Without these, a node of this kind is of no use. */
  data?: JsonRecord;
};

const CHAT_SETTINGS = ['model', 'provider'];
const PROFILE_SETTINGS = ['showDetails', 'expandedSections'];
const ROUNDTABLE_SETTINGS = ['showRoundtableConfig', 'roundtableConfig'];

/** A new field of a node is nobody else's business until it stands here. */
const KINDS: Readonly<Record<string, NodeKind>> = {
  claudeInput: { name: 'Claude', settings: CHAT_SETTINGS },
  claudeResponse: { name: 'Claude' },
  gptInput: { name: 'GPT', settings: CHAT_SETTINGS },
  gptResponse: { name: 'GPT' },
  geminiInput: { name: 'Gemini', settings: CHAT_SETTINGS },
  geminiResponse: { name: 'Gemini' },
  grokInput: { name: 'Grok', settings: CHAT_SETTINGS },
  grokResponse: { name: 'Grok' },
  localChatInput: { name: 'Local AI', settings: CHAT_SETTINGS },
  localChatResponse: { name: 'Local AI' },
  lumoraInput: { name: 'Lumora', settings: CHAT_SETTINGS },
  lumoraResponse: { name: 'Lumora' },
  enhancedLumoraInput: { name: 'Roundtable', settings: ROUNDTABLE_SETTINGS },
  enhancedLumoraResponse: { name: 'Roundtable' },
  orchestratorInput: { name: 'Orchestrator Input', settings: ['selectedProviders'] },
  toolCall: { name: 'Tool' },
  toolCallGroup: { name: 'Tool Operations' },
  contextProfile: { name: 'Context Profile', settings: PROFILE_SETTINGS },
  profileContext: { name: 'Profile Context', settings: PROFILE_SETTINGS },
  userContext: { name: 'User Context', settings: PROFILE_SETTINGS },
  keystone: { name: 'Keystone Memories', settings: ['scope'] },
  textContextBlock: { name: 'Context Block', settings: ['isCollapsed'] },
  fileContextBlock: { name: 'File', settings: ['isCollapsed'] },
  file: { name: 'Select File...', data: { fileName: 'Click to select file', filePath: '', status: 'idle' } },
  fileBrowser: { name: 'File Explorer', data: { currentPath: '.', status: 'idle' } },
  memo: { name: 'Memo', settings: ['stylePreset', 'layoutMode'] },
  sideQuest: { name: 'Side Quest', settings: ['genus', 'includeLayer1'] },
  textOutput: { name: 'Text Output', settings: ['language'] },
  codeNode: { name: 'Script' },
  codeFile: { name: 'Code File', settings: ['language'] },
  shellOutput: { name: 'Shell Output' },
  decisionPoint: { name: 'Decision Point', data: { status: 'pending' } },
  handoff: { name: 'Handoff', data: { status: 'pending' } },
  comparison: { name: 'Comparison' },
  sessionSummary: { name: 'Session Summary' },
  imageContext: { name: 'Image' },
  imageGen: { name: 'Image Gen', settings: ['provider', 'model', 'size', 'quality'] },
  svgDisplay: { name: 'Image' },
  chart: { name: 'Chart', settings: ['chartType'] },
  glimmerworkPiece: { name: 'Glimmerwork', settings: ['provider', 'mode'] },
};

/** What all profiles may see of a node in a template: of which kind it is, and how that is set. */
export function pickSharedData(type: string, data: unknown): JsonRecord {
  if (!isRecord(data)) return {};
  const kind = ownValue(KINDS, type) ?? {
    name: type.startsWith(CUSTOM_NODE_PREFIX) ? 'Custom node' : 'Node',
  };
  const settings = (kind.settings ?? []).filter((field) => data[field] !== undefined);
  return {
    ...(data.label !== undefined && { label: kind.name }),
    ...kind.data,
    ...Object.fromEntries(settings.map((field) => [field, data[field]])),
  };
}

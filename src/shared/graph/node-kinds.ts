import { mapFamilyNodes } from '../models/catalog.js';
import { PICTURE_PROVIDERS } from '../models/pictures.js';
import { anyOf } from '../texts/any-of.js';
import { type JsonRecord, ownValue } from '../values/unknown-values.js';
import type { NodeSize } from './graph-records.js';
import { UNDRAWN_HEIGHT } from './talk-column.js';

/** Where a new node comes, and what it may hold of that. */
export type NewNode = { id: string; graphId: string; projectId: string; time: string };

type PaletteKind<Command extends string = string> = {
  tab: 'basic' | 'advanced' | 'agent' | 'creative';
  /** The name of the operation that adds the node. */
  command: Command;
  label: string;
  tooltip: string;
  /** What a new node holds beside its name. */
  create: (place: NewNode) => JsonRecord;
  /** Begins its id; without one, nothing does. */
  idPrefix?: string;
  style?: Partial<NodeSize>;
  toast?: { message: string; durationMs?: number };
};

/**
 * All that the program knows of a kind of nodes, but for what draws it (`canvas/nodes/`) and the words in which models read it
 * (`canvas/history/`). Palette, templates, layout and agents go by it.
 */
export type NodeKind<Command extends string = string> = {
  /** What a node is called until somebody names it. In templates of all profiles it stands for what its user has called it. */
  name: string;
  /**
   * The fields in which the user chooses among what the program offers. A new field of a node is nobody else's business until it
   * stands here.
   */
  settings?: readonly string[];
  /** Without these, a node of this kind is of no use. */
  data?: JsonRecord;
  /** Its status on a canvas where it has only just come. */
  restingStatus?: string;
  /**
   * Where it keeps the text that it shows. New kinds take `content`, where all that searches, reads, copies or joins texts looks
   * by itself.
   */
  textField?: string;
  /** Copied in place of that text where it is filled. */
  copiedField?: string;
  /** Its text is the user's own: templates keep it, and the assistant finds it. */
  isNote?: boolean;
  /** Where it keeps what models read of it. The first that is filled counts. */
  toldFields?: readonly string[];
  /** Conversations and their transcripts count it as what they were given. */
  role?: 'context' | 'image' | 'tool';
  /** It tells who the user is, not what was said. */
  isAboutUser?: boolean;
  /** Its file goes to the model with each message that it is joined to, in either direction. */
  isAttachment?: boolean;
  /** What conversations call it: the first of these fields that is filled, else the name. Without it, they take the label. */
  listedAs?: { fields: readonly string[]; name: string };
  /** For nodes that have never been on a screen. */
  size?: NodeSize;
  /** At its natural size it is hard to read: templates give it this one, and agents its usual one. */
  templateSize?: NodeSize;
  /** By which the user finds it on the canvas. */
  accent?: string;
  /** Missing for what only arises from other nodes. */
  palette?: PaletteKind<Command>;
};

const QUESTION = { width: 350, height: UNDRAWN_HEIGHT.question };
const ANSWER = { width: 420, height: UNDRAWN_HEIGHT.answer };

const CHAT_SETTINGS = ['model', 'provider'];
const PROFILE_SETTINGS = ['showDetails', 'expandedSections'];
const ROUNDTABLE_SETTINGS = ['showRoundtableConfig', 'roundtableConfig'];

const LISTED_FILE = { fields: ['filePath', 'fileName', 'label'], name: 'File context' };

const PAINTERS = anyOf(Object.values(PICTURE_PROVIDERS).map(({ name }) => name));

export const NODE_KINDS = {
  ...mapFamilyNodes('Input', ({ family }) => ({ name: family, settings: CHAT_SETTINGS, size: QUESTION })),
  ...mapFamilyNodes('Response', ({ family }) => ({ name: family, size: ANSWER })),
  localChatInput: { name: 'Local AI', settings: CHAT_SETTINGS, size: QUESTION },
  localChatResponse: { name: 'Local AI', size: ANSWER },
  lumoraInput: { name: 'Lumora', settings: CHAT_SETTINGS, size: QUESTION },
  lumoraResponse: { name: 'Lumora', size: ANSWER },
  enhancedLumoraInput: { name: 'Roundtable', settings: ROUNDTABLE_SETTINGS, size: QUESTION },
  enhancedLumoraResponse: { name: 'Roundtable' },
  orchestratorInput: { name: 'Orchestrator Input', settings: ['selectedProviders'] },

  toolCall: { name: 'Tool', role: 'tool', size: { width: 420, height: 180 }, accent: '#48BB78' },
  toolCallGroup: { name: 'Tool Operations', role: 'tool', size: { width: 450, height: 200 } },

  memo: kind({
    name: 'Memo',
    settings: ['stylePreset', 'layoutMode'],
    textField: 'content',
    toldFields: ['content'],
    role: 'context',
    accent: '#F59E0B',
    palette: {
      tab: 'basic',
      command: 'onAddMemo',
      label: '+ Memo',
      tooltip:
        'Memo — generate a condensed summary from upstream conversation context. Useful for collapsing long chains.',
      create: () => ({ content: '' }),
    },
  }),
  textOutput: kind({
    name: 'Text Output',
    settings: ['language'],
    textField: 'textToDisplay',
    copiedField: 'runnerOutput',
    toldFields: ['textToDisplay'],
    accent: '#94A3B8',
    palette: {
      tab: 'basic',
      command: 'onAddTextOutput',
      label: '+ Text Output',
      tooltip:
        'Text Output — display the final assembled output of an upstream chain. Renders Markdown, HTML, or plain text.',
      create: () => ({ textToDisplay: '' }),
    },
  }),

  textContextBlock: kind({
    name: 'Context Block',
    settings: ['isCollapsed'],
    textField: 'content',
    copiedField: 'text',
    isNote: true,
    toldFields: ['content'],
    role: 'context',
    listedAs: { fields: ['text', 'label'], name: 'Text context' },
    accent: '#4299E1',
    palette: {
      tab: 'advanced',
      command: 'onAddTextContextBlock',
      label: '+ Context Block',
      tooltip: 'Context Block — editable text that gets injected as context into downstream chat calls.',
      create: () => ({ content: '' }),
    },
  }),
  fileContextBlock: { name: 'File', settings: ['isCollapsed'], role: 'context', listedAs: LISTED_FILE },
  contextProfile: kind({
    name: 'Context Profile',
    settings: PROFILE_SETTINGS,
    toldFields: ['microPrompt', 'content'],
    role: 'context',
    isAboutUser: true,
    listedAs: { fields: [], name: 'Context profile loaded' },
    accent: '#4299E1',
    palette: {
      tab: 'advanced',
      command: 'onAddContextProfile',
      label: '+ Context Profile',
      tooltip: "Context Profile — your distilled 'who you are' bundle attached as upstream context.",
      // The canvas asks the server for it.
      create: () => ({}),
      idPrefix: 'context-profile-',
      toast: { message: 'Context Profile node added' },
    },
  }),
  profileContext: {
    name: 'Profile Context',
    settings: PROFILE_SETTINGS,
    role: 'context',
    isAboutUser: true,
  },
  userContext: { name: 'User Context', settings: PROFILE_SETTINGS, role: 'context', isAboutUser: true },
  keystone: {
    name: 'Keystone Memories',
    settings: ['scope'],
    toldFields: ['content'],
    role: 'context',
    isAboutUser: true,
    listedAs: { fields: ['label'], name: 'Keystone memories' },
    accent: '#F472B6',
  },
  fileBrowser: kind({
    name: 'File Explorer',
    data: { currentPath: '.', status: 'idle' },
    accent: '#9F7AEA',
    palette: {
      tab: 'advanced',
      command: 'onAddFiles',
      label: '+ File Browser',
      tooltip:
        'File Browser — pick a file from disk and attach its contents as context. Reads markdown, code, JSON, CSV, DOCX.',
      create: ({ graphId, projectId }) => ({ currentPath: '.', status: 'idle', graphId, projectId }),
    },
  }),
  file: kind({
    name: 'Select File...',
    data: { fileName: 'Click to select file', filePath: '', status: 'idle' },
    role: 'context',
    isAttachment: true,
    accent: '#9F7AEA',
    palette: {
      tab: 'advanced',
      command: 'onAttachFile',
      label: '+ Attach File',
      tooltip: 'Attach File — drag a file from your OS into the canvas to attach its contents as context.',
      create: ({ projectId, time }) => ({
        filePath: '',
        fileName: 'Click to select file',
        fileSize: 0,
        fileType: 'application/octet-stream',
        lastModified: time,
        status: 'idle',
        projectId,
        isPreviewMode: false,
      }),
      toast: {
        message: 'File attachment node created. Click on it to select a file.',
        durationMs: 4000,
      },
    },
  }),
  codeFile: kind({
    name: 'Code File',
    settings: ['language'],
    toldFields: ['content'],
    role: 'context',
    listedAs: LISTED_FILE,
    size: { width: 520, height: 350 },
    templateSize: { width: 480, height: 360 },
    accent: '#06B6D4',
    palette: {
      tab: 'advanced',
      command: 'onAddCodeFile',
      label: '+ Code File',
      tooltip: 'Code File — source code that downstream chat calls read. Paste it, or write it in the node.',
      create: () => ({
        filePath: 'untitled.ts',
        language: 'typescript',
        content: '',
        version: 1,
        status: 'draft',
        createdBy: 'user',
      }),
      idPrefix: 'code-',
      style: { width: 450, height: 350 },
      toast: { message: 'Code File node created' },
    },
  }),
  codeNode: kind({
    name: 'Script',
    textField: 'code',
    toldFields: ['scriptOutput'],
    size: { width: 480, height: 420 },
    templateSize: { width: 480, height: 420 },
    accent: '#06B6D4',
    palette: {
      tab: 'advanced',
      command: 'onAddCode',
      label: '+ Script',
      tooltip:
        'Script — run JavaScript with access to upstream nodes via upstream() and pipe output to downstream nodes via output().',
      create: () => ({ code: '' }),
    },
  }),
  shellOutput: {
    name: 'Shell Output',
    toldFields: ['output'],
    role: 'context',
    size: { width: 520, height: 300 },
    templateSize: { width: 480, height: 300 },
    accent: '#A1A1AA',
  },
  imageContext: { name: 'Image', role: 'image', isAttachment: true, size: { width: 350, height: 300 } },
  imageGen: kind({
    name: 'Image Gen',
    settings: ['provider', 'model', 'size', 'quality'],
    textField: 'prompt',
    role: 'image',
    isAttachment: true,
    size: { width: 400, height: 400 },
    accent: '#FB7185',
    palette: {
      tab: 'advanced',
      command: 'onAddImageGen',
      label: '+ Image Gen',
      tooltip: `Image Gen — generate images from text prompts using ${PAINTERS}.`,
      // Who draws depends on the user's keys, until they choose.
      create: ({ projectId }) => ({ size: '1024x1024', quality: 'standard', status: 'idle', projectId }),
      idPrefix: 'imggen-',
      style: { width: 380 },
    },
  }),
  svgDisplay: { name: 'Image' },
  chart: { name: 'Chart', settings: ['chartType'], size: { width: 500, height: 350 }, accent: '#E879F9' },

  decisionPoint: kind({
    name: 'Decision Point',
    restingStatus: 'pending',
    textField: 'question',
    size: { width: 400, height: 250 },
    accent: '#F59E0B',
    palette: {
      tab: 'agent',
      command: 'onAddDecisionPoint',
      label: '+ Decision',
      tooltip:
        "Decision Point — pose a structured question with options. The user's selection flows downstream to connected nodes.",
      create: () => ({ question: 'What should we do?', options: [], status: 'pending', createdBy: 'user' }),
      idPrefix: 'decision-',
      style: { width: 380, height: 250 },
      toast: { message: 'Decision Point created' },
    },
  }),
  handoff: kind({
    name: 'Handoff',
    restingStatus: 'pending',
    textField: 'instructions',
    size: { width: 400, height: 250 },
    accent: '#F97316',
    palette: {
      tab: 'agent',
      command: 'onAddHandoff',
      label: '+ Handoff',
      tooltip:
        'Handoff — generate a context bundle for the next session or another AI partner. Captures state to resume from cleanly.',
      create: () => ({ title: 'Action Required', instructions: '', status: 'pending', createdBy: 'user' }),
      idPrefix: 'handoff-',
      style: { width: 380, height: 280 },
      toast: { message: 'Handoff node created' },
    },
  }),
  sessionSummary: kind({
    name: 'Session Summary',
    textField: 'summary',
    size: { width: 450, height: 300 },
    accent: '#14B8A6',
    palette: {
      tab: 'agent',
      command: 'onAddSessionSummary',
      label: '+ Summary',
      tooltip:
        'Session Summary — generate a structured recap of the current canvas activity. Useful before closing a long working session.',
      create: ({ id, time }) => ({
        sessionId: id,
        title: 'Session Summary',
        summary: '',
        decisions: [],
        filesChanged: [],
        openQuestions: [],
        nextSteps: [],
        generatedAt: time,
        generatedBy: 'user',
        status: 'draft',
      }),
      idPrefix: 'summary-',
      style: { width: 400, height: 350 },
      toast: { message: 'Session Summary created' },
    },
  }),
  comparison: { name: 'Comparison', size: { width: 500, height: 300 }, accent: '#8B5CF6' },

  glimmerworkPiece: kind({
    name: 'Glimmerwork',
    settings: ['provider', 'mode'],
    size: { width: 400, height: 400 },
    accent: '#C084FC',
    palette: {
      tab: 'creative',
      command: 'onAddGlimmerworkPiece',
      label: '+ Glimmerwork',
      tooltip:
        'Glimmerwork — commission an AI model to create a self-contained HTML art piece (worlds, dioramas, generative art). Saved with the model credited as the artist.',
      create: ({ projectId }) => ({
        category: 'beautiful',
        provider: 'anthropic',
        status: 'idle',
        projectId,
      }),
      idPrefix: 'gw-',
      style: { width: 360 },
    },
  }),
  sideQuest: kind({
    name: 'Side Quest',
    settings: ['genus', 'includeLayer1'],
    textField: 'aside',
    accent: '#8B5CF6',
    palette: {
      tab: 'creative',
      command: 'onAddSideQuest',
      label: '+ Reflection',
      tooltip:
        "Reflection — generate margin notes from upstream content in the connected provider's voice. Feeds Lumora convergence.",
      create: () => ({ aside: null, status: 'idle' }),
      idPrefix: 'sidequest-',
      style: { width: 340 },
      toast: { message: 'Reflection node added' },
    },
  }),
} satisfies Record<string, NodeKind>;

type PaletteEntryKind = Extract<(typeof NODE_KINDS)[keyof typeof NODE_KINDS], { palette: PaletteKind }>;

/** Adds a node of one kind. */
export type KindCommand = PaletteEntryKind['palette']['command'];

/** Those that the palette offers, in its order. */
export const PALETTE_KINDS = Object.entries<NodeKind>(NODE_KINDS).flatMap(([type, { palette, ...each }]) =>
  palette ? [{ type, ...each, palette: palette as PaletteKind<KindCommand> }] : [],
);

/** Undefined for nodes of the user's own making, and for those of other versions. */
export function findNodeKind(type: string): NodeKind | undefined {
  return ownValue<NodeKind>(NODE_KINDS, type);
}

export function listNodeTypes(isWanted: (kind: NodeKind) => boolean): string[] {
  return Object.entries<NodeKind>(NODE_KINDS).flatMap(([type, each]) => (isWanted(each) ? [type] : []));
}

/** Has the compiler know the name of its command. */
function kind<const Command extends string>(
  described: NodeKind<Command> & { accent: string; palette: PaletteKind<Command> },
) {
  return described;
}

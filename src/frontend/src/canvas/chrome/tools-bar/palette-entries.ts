import type { Feature } from '../../../lib/features.js';
import { NODE_KIND_THEME, PROVIDER_THEME } from '../../graph/node-themes.js';
import type { NodeCreators } from '../../palette/node-creators.js';

/** What the palette can do. */
export type PaletteCommands = NodeCreators &
  Record<'onAddImageFromLibrary' | 'onLoadTemplate' | 'onSaveTemplate', () => void>;

export type PaletteEntry = {
  label: string;
  tooltip: string;
  command: Exclude<keyof PaletteCommands, 'addCustomNode'>;
  /** The kind of node that the entry adds, and the colour by which the user finds it on the canvas. */
  nodeType?: string;
  hue?: string;
  /** The key without which the node has nobody to ask. */
  needs?: 'openai' | 'anthropic' | 'google' | 'xai' | 'anyConfigured';
  /** What it belongs to, or what alone could fill the node: it would stay empty for ever. */
  feature?: Feature;
};

const BASIC_ENTRIES: PaletteEntry[] = [
  {
    label: '+ Local',
    nodeType: 'localChatInput',
    hue: PROVIDER_THEME.local.accent,
    command: 'onAddLocal',
    feature: 'localModels',
    tooltip:
      "Local model — runs on your machine via the GGUF you've loaded. No API key, no network calls, fully private.",
  },
  {
    label: '+ Claude',
    nodeType: 'claudeInput',
    hue: PROVIDER_THEME.claude.accent,
    command: 'onAddClaude',
    needs: 'anthropic',
    tooltip:
      'Claude (Anthropic) — direct conversation with your configured Anthropic model. Honors prompt caching for repeated turns.',
  },
  {
    label: '+ Gemini',
    nodeType: 'geminiInput',
    hue: PROVIDER_THEME.gemini.accent,
    command: 'onAddGemini',
    needs: 'google',
    tooltip: 'Gemini (Google) — direct conversation with your configured Google model.',
  },
  {
    label: '+ GPT',
    nodeType: 'gptInput',
    hue: PROVIDER_THEME.gpt.accent,
    command: 'onAddGPT',
    needs: 'openai',
    tooltip: 'GPT (OpenAI) — direct conversation with your configured OpenAI model.',
  },
  {
    label: '+ Grok',
    nodeType: 'grokInput',
    hue: PROVIDER_THEME.grok.accent,
    command: 'onAddGrok',
    needs: 'xai',
    tooltip: 'Grok (xAI) — direct conversation with your configured xAI model.',
  },
  {
    label: '+ Lumora',
    nodeType: 'lumoraInput',
    hue: PROVIDER_THEME.lumora.accent,
    command: 'onAddLumora',
    needs: 'anyConfigured',
    tooltip:
      'Lumora — your converged identity layer. Routes through your preferred model with cross-AI memory and accumulated context.',
  },
  {
    label: '+ Memo',
    nodeType: 'memo',
    hue: NODE_KIND_THEME.memo.accent,
    command: 'onAddMemo',
    tooltip:
      'Memo — generate a condensed summary from upstream conversation context. Useful for collapsing long chains.',
  },
  {
    label: '+ Text Output',
    nodeType: 'textOutput',
    hue: NODE_KIND_THEME.display.accent,
    command: 'onAddTextOutput',
    feature: 'customNodes',
    tooltip:
      'Text Output — display the final assembled output of an upstream chain. Renders Markdown, HTML, or plain text.',
  },
];

const ADVANCED_ENTRIES: PaletteEntry[] = [
  {
    label: '+ Context Block',
    nodeType: 'textContextBlock',
    hue: NODE_KIND_THEME.context.accent,
    command: 'onAddTextContextBlock',
    tooltip: 'Context Block — editable text that gets injected as context into downstream chat calls.',
  },
  {
    label: '+ Context Profile',
    nodeType: 'contextProfile',
    hue: NODE_KIND_THEME.context.accent,
    command: 'onAddContextProfile',
    tooltip: "Context Profile — your distilled 'who you are' bundle attached as upstream context.",
  },
  {
    label: '+ File Browser',
    nodeType: 'fileBrowser',
    hue: NODE_KIND_THEME.file.accent,
    command: 'onAddFiles',
    tooltip:
      'File Browser — pick a file from disk and attach its contents as context. Reads markdown, code, JSON, CSV, DOCX.',
  },
  {
    label: '+ Attach File',
    nodeType: 'file',
    hue: NODE_KIND_THEME.file.accent,
    command: 'onAttachFile',
    tooltip: 'Attach File — drag a file from your OS into the canvas to attach its contents as context.',
  },
  {
    label: '+ Script',
    nodeType: 'codeNode',
    hue: NODE_KIND_THEME.code.accent,
    command: 'onAddCode',
    tooltip:
      'Script — run JavaScript with access to upstream nodes via upstream() and pipe output to downstream nodes via output().',
  },
  {
    label: '+ Image Gen',
    nodeType: 'imageGen',
    hue: NODE_KIND_THEME.imageGen.accent,
    command: 'onAddImageGen',
    feature: 'imageGeneration',
    tooltip:
      'Image Gen — generate images from text prompts using DALL-E 3, GPT Image 2, Imagen 4, or Grok Aurora.',
  },
  {
    label: '+ Image from Library',
    hue: NODE_KIND_THEME.file.accent,
    command: 'onAddImageFromLibrary',
    feature: 'mediaLibrary',
    tooltip:
      "Image from Library — add an existing image from any project's Media Library. Links to the original on disk (no copy), so it works across projects.",
  },
];

const AGENT_ENTRIES: PaletteEntry[] = [
  {
    label: '+ Decision',
    nodeType: 'decisionPoint',
    hue: NODE_KIND_THEME.decision.accent,
    command: 'onAddDecisionPoint',
    tooltip:
      "Decision Point — pose a structured question with options. The user's selection flows downstream to connected nodes.",
  },
  {
    label: '+ Handoff',
    nodeType: 'handoff',
    hue: NODE_KIND_THEME.handoff.accent,
    command: 'onAddHandoff',
    feature: 'agentCommands',
    tooltip:
      'Handoff — generate a context bundle for the next session or another AI partner. Captures state to resume from cleanly.',
  },
  {
    label: '+ Summary',
    nodeType: 'sessionSummary',
    hue: NODE_KIND_THEME.summary.accent,
    command: 'onAddSessionSummary',
    feature: 'agentCommands',
    tooltip:
      'Session Summary — generate a structured recap of the current canvas activity. Useful before closing a long working session.',
  },
  {
    label: '+ Orchestrator',
    nodeType: 'orchestratorInput',
    hue: PROVIDER_THEME.lumora.accent,
    command: 'onAddOrchestratorInput',
    tooltip:
      'Orchestrator Input — AI-authored input node with provenance. Lets Lumora (or external AI agents) type into the graph as orchestrator rather than as the user. Phase 1a primitive: visible + creatable; full fan-out + Lumora tool integration lands in Phase 1b.',
  },
];

const CREATIVE_ENTRIES: PaletteEntry[] = [
  {
    label: '+ Roundtable',
    nodeType: 'enhancedLumoraInput',
    hue: PROVIDER_THEME.enhanced.accent,
    command: 'onAddRoundtable',
    needs: 'anyConfigured',
    feature: 'roundtable',
    tooltip:
      'Roundtable — fan one prompt out to multiple models simultaneously, then synthesize their responses through Lumora.',
  },
  {
    label: '+ Glimmerwork',
    nodeType: 'glimmerworkPiece',
    hue: NODE_KIND_THEME.glimmerworkPiece.accent,
    command: 'onAddGlimmerworkPiece',
    feature: 'glimmerwork',
    tooltip:
      'Glimmerwork — commission an AI model to create a self-contained HTML art piece (worlds, dioramas, generative art). Saved with the model credited as the artist.',
  },
  {
    label: '+ Reflection',
    nodeType: 'sideQuest',
    hue: NODE_KIND_THEME.comparison.accent,
    command: 'onAddSideQuest',
    tooltip:
      "Reflection — generate margin notes from upstream content in the connected provider's voice. Feeds Lumora convergence.",
  },
];

const TEMPLATE_ENTRIES: PaletteEntry[] = [
  {
    label: 'Load Template',
    command: 'onLoadTemplate',
    feature: 'templates',
    tooltip: 'Load a saved canvas template — restores nodes, edges, and configuration from a saved snapshot.',
  },
  {
    label: 'Save Template',
    command: 'onSaveTemplate',
    feature: 'templates',
    tooltip:
      'Save the current canvas as a template — capture nodes, edges, and configuration for one-click restoration later.',
  },
];

export const NODE_TABS = [
  { id: 'basic', label: 'Basic Nodes', entries: BASIC_ENTRIES },
  { id: 'advanced', label: 'Advanced', entries: ADVANCED_ENTRIES },
  { id: 'agent', label: 'Agent', entries: AGENT_ENTRIES },
  { id: 'creative', label: 'Creative', entries: CREATIVE_ENTRIES },
];

export const TEMPLATE_TAB = {
  id: 'templates',
  label: 'Templates',
  entries: TEMPLATE_ENTRIES,
  note: 'Templates save a snapshot of the current canvas — nodes, edges, configuration — for one-click restoration later.',
};

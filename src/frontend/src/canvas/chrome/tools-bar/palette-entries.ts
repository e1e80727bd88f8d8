import { NODE_KIND_THEME, PROVIDER_THEME } from '../../graph/node-themes.js';
import type { NodeCreators } from '../../palette/node-creators.js';

/** What the palette can do. */
export type PaletteCommands = NodeCreators &
  Record<'onAddImageFromLibrary' | 'onLoadTemplate' | 'onSaveTemplate', () => void>;

export type PaletteEntry = {
  label: string;
  tooltip: string;
  command: Exclude<keyof PaletteCommands, 'addCustomNode'>;
  /** The colour by which the user finds the node on the canvas. */
  hue?: string;
  /** The key without which the node has nobody to ask. */
  needs?: 'openai' | 'anthropic' | 'google' | 'xai' | 'anyConfigured';
};

const BASIC_ENTRIES: PaletteEntry[] = [
  {
    label: '+ Local',
    hue: PROVIDER_THEME.local.accent,
    command: 'onAddLocal',
    tooltip:
      "Local model — runs on your machine via the GGUF you've loaded. No API key, and no provider reads along. It can search the web while that tool is on under Tools → Local Models.",
  },
  {
    label: '+ Claude',
    hue: PROVIDER_THEME.claude.accent,
    command: 'onAddClaude',
    needs: 'anthropic',
    tooltip:
      'Claude (Anthropic) — direct conversation with your configured Anthropic model. Honors prompt caching for repeated turns.',
  },
  {
    label: '+ Gemini',
    hue: PROVIDER_THEME.gemini.accent,
    command: 'onAddGemini',
    needs: 'google',
    tooltip: 'Gemini (Google) — direct conversation with your configured Google model.',
  },
  {
    label: '+ GPT',
    hue: PROVIDER_THEME.gpt.accent,
    command: 'onAddGPT',
    needs: 'openai',
    tooltip: 'GPT (OpenAI) — direct conversation with your configured OpenAI model.',
  },
  {
    label: '+ Grok',
    hue: PROVIDER_THEME.grok.accent,
    command: 'onAddGrok',
    needs: 'xai',
    tooltip: 'Grok (xAI) — direct conversation with your configured xAI model.',
  },
  {
    label: '+ Lumora',
    hue: PROVIDER_THEME.lumora.accent,
    command: 'onAddLumora',
    needs: 'anyConfigured',
    tooltip:
      'Lumora — your converged identity layer. Routes through your preferred model with cross-AI memory and accumulated context.',
  },
  {
    label: '+ Memo',
    hue: NODE_KIND_THEME.memo.accent,
    command: 'onAddMemo',
    tooltip:
      'Memo — generate a condensed summary from upstream conversation context. Useful for collapsing long chains.',
  },
  {
    label: '+ Text Output',
    hue: NODE_KIND_THEME.display.accent,
    command: 'onAddTextOutput',
    tooltip:
      'Text Output — display the final assembled output of an upstream chain. Renders Markdown, HTML, or plain text.',
  },
];

const ADVANCED_ENTRIES: PaletteEntry[] = [
  {
    label: '+ Context Block',
    hue: NODE_KIND_THEME.context.accent,
    command: 'onAddTextContextBlock',
    tooltip: 'Context Block — editable text that gets injected as context into downstream chat calls.',
  },
  {
    label: '+ Context Profile',
    hue: NODE_KIND_THEME.context.accent,
    command: 'onAddContextProfile',
    tooltip: "Context Profile — your distilled 'who you are' bundle attached as upstream context.",
  },
  {
    label: '+ File Browser',
    hue: NODE_KIND_THEME.file.accent,
    command: 'onAddFiles',
    tooltip:
      'File Browser — pick a file from disk and attach its contents as context. Reads markdown, code, JSON, CSV, DOCX.',
  },
  {
    label: '+ Attach File',
    hue: NODE_KIND_THEME.file.accent,
    command: 'onAttachFile',
    tooltip: 'Attach File — drag a file from your OS into the canvas to attach its contents as context.',
  },
  {
    label: '+ Code File',
    hue: NODE_KIND_THEME.code.accent,
    command: 'onAddCodeFile',
    tooltip: 'Code File — source code that downstream chat calls read. Paste it, or write it in the node.',
  },
  {
    label: '+ Script',
    hue: NODE_KIND_THEME.code.accent,
    command: 'onAddCode',
    tooltip:
      'Script — run JavaScript with access to upstream nodes via upstream() and pipe output to downstream nodes via output().',
  },
  {
    label: '+ Image Gen',
    hue: NODE_KIND_THEME.imageGen.accent,
    command: 'onAddImageGen',
    tooltip:
      'Image Gen — generate images from text prompts using DALL-E 3, GPT Image 2, Imagen 4, or Grok Aurora.',
  },
  {
    label: '+ Image from Library',
    hue: NODE_KIND_THEME.file.accent,
    command: 'onAddImageFromLibrary',
    tooltip:
      "Image from Library — add an existing image from any project's Media Library. Links to the original on disk (no copy), so it works across projects.",
  },
];

const AGENT_ENTRIES: PaletteEntry[] = [
  {
    label: '+ Decision',
    hue: NODE_KIND_THEME.decision.accent,
    command: 'onAddDecisionPoint',
    tooltip:
      "Decision Point — pose a structured question with options. The user's selection flows downstream to connected nodes.",
  },
  {
    label: '+ Handoff',
    hue: NODE_KIND_THEME.handoff.accent,
    command: 'onAddHandoff',
    tooltip:
      'Handoff — generate a context bundle for the next session or another AI partner. Captures state to resume from cleanly.',
  },
  {
    label: '+ Summary',
    hue: NODE_KIND_THEME.summary.accent,
    command: 'onAddSessionSummary',
    tooltip:
      'Session Summary — generate a structured recap of the current canvas activity. Useful before closing a long working session.',
  },
  {
    label: '+ Orchestrator',
    hue: PROVIDER_THEME.lumora.accent,
    command: 'onAddOrchestratorInput',
    tooltip:
      'Orchestrator Input — one message to several models, with its author. Lets Lumora (or external AI agents) type into the graph as orchestrator rather than as the user.',
  },
];

const CREATIVE_ENTRIES: PaletteEntry[] = [
  {
    label: '+ Roundtable',
    hue: PROVIDER_THEME.enhanced.accent,
    command: 'onAddRoundtable',
    needs: 'anyConfigured',
    tooltip:
      'Roundtable — fan one prompt out to multiple models simultaneously, then synthesize their responses through Lumora.',
  },
  {
    label: '+ Glimmerwork',
    hue: NODE_KIND_THEME.glimmerworkPiece.accent,
    command: 'onAddGlimmerworkPiece',
    tooltip:
      'Glimmerwork — commission an AI model to create a self-contained HTML art piece (worlds, dioramas, generative art). Saved with the model credited as the artist.',
  },
  {
    label: '+ Reflection',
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
    tooltip: 'Load a saved canvas template — restores nodes, edges, and configuration from a saved snapshot.',
  },
  {
    label: 'Save Template',
    command: 'onSaveTemplate',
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

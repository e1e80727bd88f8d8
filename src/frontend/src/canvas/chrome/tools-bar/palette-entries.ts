import { PALETTE_KINDS } from '#shared/graph/node-kinds.js';
import { type CloudProvider, listProviders, PROVIDERS } from '#shared/models/catalog.js';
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
  needs?: CloudProvider | 'anyConfigured';
};

const BASIC_ENTRIES: PaletteEntry[] = [
  {
    label: '+ Local',
    hue: PROVIDER_THEME.local.accent,
    command: 'onAddLocal',
    tooltip:
      "Local model — runs on your machine via the GGUF you've loaded. No API key, and no provider reads along. It can search the web while that tool is on under Tools → Local Models.",
  },
  ...listProviders('anthropic', 'google').map((id) => describeProvider(id)),
  {
    label: '+ Lumora',
    hue: PROVIDER_THEME.lumora.accent,
    command: 'onAddLumora',
    needs: 'anyConfigured',
    tooltip:
      'Lumora — your converged identity layer. Routes through your preferred model with cross-AI memory and accumulated context.',
  },
  ...listKinds('basic'),
];

const ADVANCED_ENTRIES: PaletteEntry[] = [
  ...listKinds('advanced'),
  {
    label: '+ Image from Library',
    hue: NODE_KIND_THEME.file.accent,
    command: 'onAddImageFromLibrary',
    tooltip:
      "Image from Library — add an existing image from any project's Media Library. Links to the original on disk (no copy), so it works across projects.",
  },
];

const AGENT_ENTRIES: PaletteEntry[] = [
  ...listKinds('agent'),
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
  ...listKinds('creative'),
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

function listKinds(tab: (typeof PALETTE_KINDS)[number]['palette']['tab']): PaletteEntry[] {
  return PALETTE_KINDS.filter(({ palette }) => palette.tab === tab).map(({ accent, palette }) => {
    const { label, command, tooltip } = palette;
    return { label, hue: accent, command, tooltip };
  });
}

function describeProvider(id: CloudProvider): PaletteEntry {
  const { family, maker, accent } = PROVIDERS[id];
  const praise = id === 'anthropic' ? ' Honors prompt caching for repeated turns.' : '';
  return {
    label: `+ ${family}`,
    hue: accent,
    command: `onAdd${family}`,
    needs: id,
    tooltip: `${family} (${maker}) — direct conversation with your configured ${maker} model.${praise}`,
  };
}

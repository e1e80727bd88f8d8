import { NODE_KINDS } from '#shared/graph/node-kinds.js';
import { mapFamilies } from '#shared/models/catalog.js';

/**
 * The colours of chat nodes by provider, as numbers that a graph can keep; theme.css has the accents for all other
 * screens. Accent for stripe, border and handles, muted for filled buttons.
 */
export const PROVIDER_THEME = {
  ...mapFamilies(({ accent, accentMuted }) => withShades(accent, accentMuted)),
  lumora: withShades('#fbbf24', '#f59e0b'),
  local: withShades('#818cf8', '#6366f1'),
  enhanced: { accent: '#fbbf24' },
};

/** The colours of all other nodes. New kinds need no line here: `look={NODE_KINDS.memo}` does as well. */
export const NODE_KIND_THEME = {
  context: withHandle(NODE_KINDS.textContextBlock.accent),
  file: withHandle(NODE_KINDS.fileBrowser.accent),
  tool: withHandle(NODE_KINDS.toolCall.accent),
  memo: { ...withHandle(NODE_KINDS.memo.accent), accentMuted: '#D97706' },
  keystone: withHandle(NODE_KINDS.keystone.accent),
  display: withHandle(NODE_KINDS.textOutput.accent),
  decision: withHandle(NODE_KINDS.decisionPoint.accent),
  handoff: withHandle(NODE_KINDS.handoff.accent),
  code: withHandle(NODE_KINDS.codeFile.accent),
  shell: withHandle(NODE_KINDS.shellOutput.accent),
  comparison: withHandle(NODE_KINDS.comparison.accent),
  summary: { ...withHandle(NODE_KINDS.sessionSummary.accent), accentMuted: '#0D9488' },
  chart: {
    ...withHandle(NODE_KINDS.chart.accent),
    accentMuted: '#D946EF',
    accentSubtle: atOpacity(NODE_KINDS.chart.accent, 0.15),
  },
  imageGen: withHandle(NODE_KINDS.imageGen.accent),
  glimmerworkPiece: {
    ...withHandle(NODE_KINDS.glimmerworkPiece.accent),
    accentSubtle: atOpacity(NODE_KINDS.glimmerworkPiece.accent, 0.15),
  },
};

/** For edges to what was made of other nodes: a memo, a page or a drawing. */
export const DERIVED_EDGE_COLOUR = '#a78bfa';

export const BRANCH_EDGE_COLOUR = '#9333ea';

function withShades(accent: string, accentMuted: string) {
  return {
    ...withHandle(accent),
    accentMuted,
    accentSubtle: atOpacity(accent, 0.15),
    glow: atOpacity(accent, 0.4),
  };
}

function withHandle(accent: string) {
  return { accent, handle: accent };
}

function atOpacity(colour: string, opacity: number): string {
  const channels = [1, 3, 5].map((start) => Number.parseInt(colour.slice(start, start + 2), 16));
  return `rgba(${channels.join(', ')}, ${opacity})`;
}

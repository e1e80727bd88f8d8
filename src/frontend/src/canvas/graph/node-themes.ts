/**
 * The colours of chat nodes by provider, as numbers that a graph can keep; theme.css has the accents for all other
 * screens. Accent for stripe, border and handles, muted for filled buttons.
 */
export const PROVIDER_THEME = {
  claude: withShades('#22c55e', '#16a34a'),
  gpt: withShades('#3b82f6', '#2563eb'),
  gemini: withShades('#ef4444', '#dc2626'),
  lumora: withShades('#fbbf24', '#f59e0b'),
  local: withShades('#818cf8', '#6366f1'),
  grok: withShades('#f97316', '#ea580c'),
  enhanced: { accent: '#fbbf24' },
};

/** The colours of all other nodes. */
export const NODE_KIND_THEME = {
  context: withHandle('#4299E1'),
  file: withHandle('#9F7AEA'),
  tool: withHandle('#48BB78'),
  memo: { ...withHandle('#F59E0B'), accentMuted: '#D97706' },
  keystone: withHandle('#F472B6'),
  display: withHandle('#94A3B8'),
  decision: withHandle('#F59E0B'),
  handoff: withHandle('#F97316'),
  code: withHandle('#06B6D4'),
  shell: withHandle('#A1A1AA'),
  comparison: withHandle('#8B5CF6'),
  summary: { ...withHandle('#14B8A6'), accentMuted: '#0D9488' },
  chart: { ...withHandle('#E879F9'), accentMuted: '#D946EF', accentSubtle: atOpacity('#E879F9', 0.15) },
  imageGen: withHandle('#FB7185'),
  glimmerworkPiece: { ...withHandle('#C084FC'), accentSubtle: atOpacity('#C084FC', 0.15) },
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

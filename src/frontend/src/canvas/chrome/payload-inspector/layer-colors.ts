import { ownValue } from '#shared/values/unknown-values.js';

const PAYLOAD_LAYER_COLORS: Record<string, string> = {
  environment: '#94a3b8',
  selfNote: '#a78bfa',
  keystones: '#fbbf24',
  partnerKeystones: '#f472b6',
  timelineHint: '#22d3ee',
  categoryContext: '#34d399',
  crossProjectHint: '#10b981',
  threadBrief: '#60a5fa',
  'open-todos': '#f59e0b',
};

const PAYLOAD_ROLE_COLORS: Record<string, string> = {
  system: '#6b7280',
  user: '#60a5fa',
  assistant: '#34d399',
  tool: '#fbbf24',
  model: '#34d399',
};

/** Layers that are not listed get a colour from their name, so that each keeps its own. */
export function layerColor(layer: string): string {
  let hash = 0;
  for (let index = 0; index < layer.length; index++) {
    hash = (Math.imul(hash, 31) + layer.charCodeAt(index)) >>> 0;
  }
  return ownValue(PAYLOAD_LAYER_COLORS, layer) ?? `hsl(${hash % 360} 60% 60%)`;
}

export function roleColor(role: string): string {
  return ownValue(PAYLOAD_ROLE_COLORS, role) ?? PAYLOAD_ROLE_COLORS.system!;
}

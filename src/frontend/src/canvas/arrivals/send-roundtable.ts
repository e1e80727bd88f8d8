import type { CanvasNode } from '#shared/graph/graph-records.js';
import { type RoundtableConfig, USUAL_PANEL } from '#shared/graph/roundtable-config.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { ChatActions } from '../actions/chat-actions.js';

const DEFAULT_CONFIG: RoundtableConfig = {
  enabled: true,
  ...USUAL_PANEL,
  synthesisDepth: 'detailed',
  toolMode: 'none',
};

/** Sends a message from a roundtable's input node, as its own button does, for somebody who cannot press it. */
export function sendRoundtable(actions: ChatActions, { id, data }: CanvasNode, message: string): void {
  // The node itself writes this field, in the form that the routes take.
  const stored = data.roundtableConfig as RoundtableConfig | undefined;
  const config = isRecord(stored) ? stored : DEFAULT_CONFIG;
  const followUps = config.mode === 'roundtable' ? Math.max(0, (config.rounds ?? 1) - 1) : 0;
  actions.submitEnhancedLumoraStream(message, id, { ...config, followUps });
}

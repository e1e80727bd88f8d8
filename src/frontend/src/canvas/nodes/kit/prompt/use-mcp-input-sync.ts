import { useWindowEvent } from '#lib/window/window-events.js';

/** Agents write into the text boxes of input nodes, also while the user is typing. */
export function useMcpInputSync(nodeId: string, setDraft: (text: string) => void): void {
  useWindowEvent('kestrelbay:sync-input-text', (detail) => {
    if (detail?.nodeId !== nodeId || typeof detail.text !== 'string') return;
    console.log(`[useMcpInputSync] New text for node ${nodeId}`);
    setDraft(detail.text);
  });
}

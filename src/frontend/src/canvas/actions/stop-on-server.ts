import { sendJson } from '#lib/server/api.js';

/**
 * Ends an answer where it is made. It would go on otherwise, tools and costs included, as it does for a window that was
 * closed.
 */
export function stopOnServer(turnId: string): void {
  // Without the server there is no answer either.
  void sendJson('POST', '/api/chat/answers/stop', { turnId }).catch(() => {});
}

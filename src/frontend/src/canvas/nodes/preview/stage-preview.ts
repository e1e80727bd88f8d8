import { isRecord } from '../../../../../shared/records.js';

/** Hands a document to the server; gives the address that serves it once, under the policy for previews. */
export async function stagePreviewDocument(html: string, assetOrigin?: string): Promise<string> {
  const response = await fetch('/api/preview/stage', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ html, assetOrigin }),
  });
  if (!response.ok) throw new Error(`preview staging failed: HTTP ${response.status}`);
  const answer: unknown = await response.json().catch(() => null);
  const url = isRecord(answer) && answer.url;
  if (typeof url !== 'string' || !url.startsWith('/preview/')) {
    throw new Error('preview staging failed: malformed response');
  }
  return url;
}

import { sendJson } from '#lib/server/api.js';
import type { StagedPreview } from '#shared/application/preview-policy.js';

/** Hands a document to the server; gives the address that serves it once, under the policy for previews. */
export async function stagePreviewDocument(html: string, assetOrigin?: string): Promise<string> {
  const { url } = await sendJson<StagedPreview>('POST', '/api/preview/stage', { html, assetOrigin });
  return url;
}

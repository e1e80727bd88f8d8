/** What `POST /api/preview/stage` answers: where the document can be fetched, once. */
export type StagedPreview = { token: string; url: string; expiresInMs: number };

/**
 * What a document shown in a preview frame may do: run its own scripts, and reach nobody. The server sends this
 * policy as a header and the interface writes it into the document; browsers apply both, so they must not differ.
 */
export function createPreviewCsp(assetOrigin: string | null = null): string {
  const assets = assetOrigin ? ` ${assetOrigin}` : '';
  return [
    "default-src 'none'",
    `script-src 'unsafe-inline'${assets}`,
    `style-src 'unsafe-inline'${assets}`,
    'img-src data: blob:',
    'font-src data:',
    'media-src data: blob:',
    "connect-src 'none'",
    "webrtc 'block'",
    "form-action 'none'",
    "base-uri 'none'",
    "frame-src 'none'",
    "child-src 'none'",
    "object-src 'none'",
    "worker-src 'none'",
  ].join('; ');
}

/** The policy as a header, with two more directives that browsers obey only there. */
export function createPreviewCspHeader(assetOrigin: string | null = null): string {
  return `${createPreviewCsp(assetOrigin)}; sandbox allow-scripts; frame-ancestors 'self'`;
}

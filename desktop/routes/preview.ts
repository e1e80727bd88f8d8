import { Router } from 'express';
import { createPreviewCspHeader, type StagedPreview } from '#shared/application/preview-policy.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { createPreviewRegistry } from '../security/preview-registry.js';
import { parseUrl } from '../security/trusted-url.js';
import type { RouteContext } from '../server/route-context.js';
import { Refusal } from '../utils/system/http/refusal.js';

/**
 * Shows documents that the interface did not write itself. A frame that fetches its document gets the policy of
 * that answer; one that is handed the text inline inherits the interface's own, under which nothing would run.
 * Mounted at the application's root: a frame's navigation carries no API token, so delivery lies outside `/api`.
 */
export function createPreviewRoutes(
  { debugLog }: Pick<RouteContext, 'debugLog'>,
  registry = createPreviewRegistry(),
) {
  const router = Router();

  router.post('/api/preview/stage', (req, res) => {
    const { html, assetOrigin } = recordOf(req.body);
    if (typeof html !== 'string' || html === '') {
      throw new Refusal(400, 'html (non-empty string) is required');
    }
    const ownOrigin = `http://${(req.get('host') ?? '').trim().toLowerCase()}`;
    const wantsAssets = assetOrigin !== undefined && assetOrigin !== null && assetOrigin !== '';
    if (wantsAssets && !isOwnOrigin(assetOrigin, ownOrigin)) {
      throw new Refusal(400, "assetOrigin must be this app's own origin");
    }
    const staged = registry.stage(html, { assetOrigin: wantsAssets ? ownOrigin : null });
    if ('error' in staged) {
      const status = staged.error === 'TOO_LARGE' ? 413 : 400;
      throw new Refusal(status, `preview rejected: ${staged.error}`);
    }
    debugLog('[preview] staged');
    const { token, expiresInMs } = staged;
    res.json({ token, url: `/preview/${token}`, expiresInMs } satisfies StagedPreview);
  });

  router.get('/preview/:token', (req, res) => {
    const document = registry.consume(req.params.token);
    if (!document) {
      debugLog('[preview] nothing to deliver');
      res.status(404).type('text/plain').send('Preview expired');
      return;
    }
    res.set({
      'Content-Security-Policy': createPreviewCspHeader(document.assetOrigin),
      'X-Content-Type-Options': 'nosniff',
      'Cache-Control': 'no-store',
      'Referrer-Policy': 'no-referrer',
      // Browsers look up a host before they refuse its page, and ignore the policy's word on WebRTC: both could carry
      // text out.
      'Connection-Allowlist': document.assetOrigin ? '(response-origin)' : '()',
    });
    res.type('html').send(document.html);
  });

  return router;
}

/** The origin ends up inside a policy header, so only the address under which this very request came is accepted. */
function isOwnOrigin(assetOrigin: unknown, ownOrigin: string): boolean {
  return (
    typeof assetOrigin === 'string' &&
    parseUrl(ownOrigin)?.origin === ownOrigin &&
    assetOrigin.trim().toLowerCase() === ownOrigin
  );
}

import type { IRouter, RequestHandler } from 'express';
import { summarizeModels } from '../utils/models/model-policy/model-summary.js';
import { forUserOnly } from '../utils/system/http/for-user-only.js';
import type { RouteContext } from './route-context.js';

const NO_BALANCE = { available: 'N/A', error: null };

type Members<Names extends keyof RouteContext> = Pick<RouteContext, Names>;

/** Answers without a token and never fails: this is how everybody finds out whether the server is there. */
const answerHealth: RequestHandler = (_req, res) => {
  res.json({ status: 'ok', server: 'embedded', timestamp: new Date().toISOString() });
};

export function registerStatusEndpoints(
  router: IRouter,
  { lastPayloadInspection }: Members<'lastPayloadInspection'>,
): void {
  router.get('/api/health', answerHealth);
  router.get('/api/payload-inspector', forUserOnly, (_req, res) => void res.json(lastPayloadInspection));
}

export function registerSetupEndpoints(
  router: IRouter,
  { settingsManager }: Members<'settingsManager'>,
): void {
  router.get(
    '/api/setup/detect-claude-code',
    (_req, res) => void res.json(settingsManager.detectClaudeCode()),
  );
  router.post('/api/setup/configure-mcp-bridge', forUserOnly, async (_req, res) => {
    res.json(await settingsManager.configureMcpBridge());
  });
  // No provider tells a balance to a plain key, so none is asked.
  router.get('/api/provider-balances', (_req, res) => {
    res.json({ openai: NO_BALANCE, anthropic: NO_BALANCE, google: NO_BALANCE });
  });
}

export function registerWindowEndpoints(
  router: IRouter,
  { getMainWindow, settingsManager }: Members<'getMainWindow' | 'settingsManager'>,
): void {
  router.get('/api/screenshot', forUserOnly, async (_req, res) => {
    const window = getMainWindow();
    if (!window || window.isDestroyed()) {
      res.status(503).json({ error: 'No window available' });
      return;
    }
    const png = Buffer.from(await window.page.capture());
    res.json({ format: 'png', ...readPngSize(png), base64: png.toString('base64') });
  });
  router.get('/api/model-info', (_req, res) => void res.json(summarizeModels(settingsManager.getSettings())));
}

/** A PNG file begins with its header chunk, whose first two numbers are the size. */
function readPngSize(png: Buffer): { width: number; height: number } {
  return { width: png.readUInt32BE(16), height: png.readUInt32BE(20) };
}

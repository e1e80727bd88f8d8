import cors from 'cors';
import express, { type ErrorRequestHandler, type Express, type RequestHandler } from 'express';
import type { DebugLog } from '../../src/backend/base/debug-log.js';
import { explainDiskFailure, NOT_STORED } from '../../src/shared/disk-failure.js';
import { errorMessage, isRecord } from '../../src/shared/unknown-values.js';
import { createAuthMiddleware } from '../security/api-auth.js';
import { createRendererCorsOptions } from '../security/renderer-security.js';
import { DEV_RENDERER_ORIGIN } from '../security/trusted-url.js';
import type { ActivityLog } from '../utils/system/activity-log/activity-log.js';
import { createActivityStage, markProvenance } from './provenance.js';

const MAX_BODY_BYTES = 50 * 1024 * 1024;

/** Requests that get the user's memories added before their route sees them. */
const MEMORY_INJECTION_PATHS: ReadonlySet<string> = new Set([
  '/api/chat',
  '/api/chat/stream',
  '/api/claude-chat',
  '/api/claude-chat/stream',
  '/api/gpt-chat',
  '/api/gpt-chat/stream',
  '/api/gemini-chat',
  '/api/gemini-chat/stream',
  '/api/grok-chat',
  '/api/grok-chat/stream',
  '/api/local-chat/stream',
]);

type PipelineOptions = {
  port: number;
  isDev: boolean;
  debugLog: DebugLog;
  activityLog: Pick<ActivityLog, 'logActivity'>;
  injectMemoryContext: RequestHandler;
};

/** The stages that every request passes before its route. A refused request's body is never read. */
export function installRequestStages(app: Express, options: PipelineOptions): void {
  const { port, isDev, debugLog, activityLog, injectMemoryContext } = options;
  app.disable('x-powered-by');
  app.use(cors(createRendererCorsOptions({ rendererOrigin: `http://localhost:${port}`, isDev })));
  app.use(createAuthMiddleware({ isDev, devOrigins: [DEV_RENDERER_ORIGIN], debugLog }));
  app.use(express.json({ limit: MAX_BODY_BYTES }));
  app.use(express.urlencoded({ extended: true, limit: MAX_BODY_BYTES }));
  app.use((req, _res, next) => {
    // Canvases save themselves every few seconds and would drown everything else.
    if (req.method === 'POST' && req.path !== '/api/persist-graph') debugLog();
    next();
  });
  app.use(markProvenance);
  app.use(createActivityStage(activityLog));
  app.use((req, res, next) => {
    if (req.method !== 'POST' || !MEMORY_INJECTION_PATHS.has(req.path)) return next();
    injectMemoryContext(req, res, next);
  });
}

/** Answers what a route let through. Comes after every other registration. */
export function installErrorStages(app: Express, debugLog: DebugLog): void {
  const answerUploadError: ErrorRequestHandler = (error, _req, res, next) => {
    if (!isRecord(error) || error.name !== 'MulterError') return next(error);
    if (error.code === 'LIMIT_FILE_SIZE') {
      res.status(413).json({ error: 'File exceeds the upload size limit.' });
    } else {
      res.status(400).json({ error: `Upload rejected (${error.code}).` });
    }
  };
  const answerError: ErrorRequestHandler = (error, _req, res, next) => {
    debugLog();
    // Too late for an answer of our own; the framework cuts the connection, so that nobody takes it for whole.
    if (res.headersSent) return next(error);
    res.status(readStatus(error)).json({ error: errorMessage(error) });
  };
  app.use(answerUploadError, answerError);
}

/** Body parsers and services mark their errors with the status that fits. */
function readStatus(error: unknown): number {
  if (error instanceof Error && explainDiskFailure(error)) return NOT_STORED;
  const status = isRecord(error) ? error.status : undefined;
  return typeof status === 'number' && status >= 400 && status < 600 ? status : 500;
}

import cors from 'cors';
import express, { type ErrorRequestHandler, type Express, type Request, type RequestHandler } from 'express';
import type { DebugLog } from '#base/debug-log.js';
import { CHAT_PATHS } from '#shared/models/catalog.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { notingPassages } from '#store/privacy/told-passages.js';
import { createAuthMiddleware } from '../security/api-auth.js';
import { createRendererCorsOptions } from '../security/renderer-security.js';
import { DEV_RENDERER_ORIGIN } from '../security/trusted-url.js';
import type { ActivityLog } from '../utils/system/activity-log/activity-log.js';
import { traceFailure } from '../utils/system/dev-log/trace-failure.js';
import { describeFailure } from '../utils/system/http/describe-failure.js';
import { Refusal } from '../utils/system/http/refusal.js';
import { knowingNamedPlaces } from '../utils/tools/consent/named-places.js';
import { noticingOutsideTexts } from '../utils/tools/consent/outside-texts.js';
import { refuseChangesByPrograms } from './changes-by-programs.js';
import { createActivityStage, markProvenance } from './provenance.js';
import { reloadAfterChanges } from './reload-answers.js';

const MAX_BODY_BYTES = 50 * 1024 * 1024;

/** Requests that get the user's memories added before their route sees them. */
const MEMORY_INJECTION_PATHS: ReadonlySet<string> = new Set([
  ...['/api/chat', ...Object.values(CHAT_PATHS)].flatMap((path) => [path, `${path}/stream`]),
  '/api/local-chat/stream',
]);

type PipelineOptions = {
  port: number;
  isDev: boolean;
  debugLog: DebugLog;
  activityLog: Pick<ActivityLog, 'logActivity'>;
  checkProfile: RequestHandler;
  injectMemoryContext: RequestHandler;
  reloadAnswers: (...beginnings: string[]) => void;
};

type ErrorOptions = Pick<PipelineOptions, 'isDev' | 'debugLog'>;

/** The stages that every request passes before its route. A refused request's body is never read. */
export function installRequestStages(app: Express, options: PipelineOptions): void {
  const { port, isDev, debugLog, activityLog, checkProfile, injectMemoryContext, reloadAnswers } = options;
  app.disable('x-powered-by');
  app.use('/api', (_req, res, next) => {
    // Browsers would keep a copy of the user's texts and pictures, outside the folder that the user knows of.
    res.set('Cache-Control', 'no-store');
    next();
  });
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
  app.use(checkProfile);
  app.use(refuseChangesByPrograms);
  app.use((_req, _res, next) => notingPassages(next));
  app.use(({ body, kestrelbayActor }, _res, next) => {
    const request = { body, isByUser: !kestrelbayActor };
    noticingOutsideTexts(request, () => knowingNamedPlaces(request, next));
  });
  app.use(reloadAfterChanges(reloadAnswers));
  app.use((req, res, next) => {
    if (req.method !== 'POST' || !MEMORY_INJECTION_PATHS.has(req.path)) return next();
    injectMemoryContext(req, res, next);
  });
}

/** Answers what a route let through. Comes after every other registration. */
export function installErrorStages(app: Express, { isDev, debugLog }: ErrorOptions): void {
  const answerError: ErrorRequestHandler = (error, req, res, _next) => {
    debugLog();
    const refusal = findRefusal(error, req);
    if (!refusal || refusal.status === 500) traceFailure(error, req, isDev);
    // The caller has its answer, and hears elsewhere how what it began goes on.
    if (res.writableEnded) return;
    // Too late for an answer: only a broken connection keeps the caller from taking this one for whole.
    if (res.headersSent) return void req.socket.destroy();
    const { status, body } = describeFailure(refusal ?? error, res.locals.failure);
    res.status(status).json(body);
  };
  app.use(answerError);
}

/** The "no" that an error stands for; undefined for what nobody has foreseen. */
function findRefusal(error: unknown, { route }: Request): Refusal | undefined {
  if (error instanceof Refusal) return error;
  const { name, code, status, message } = recordOf(error);
  if (name === 'MulterError') {
    return code === 'LIMIT_FILE_SIZE'
      ? new Refusal(413, 'File exceeds the upload size limit.')
      : new Refusal(400, `Upload rejected (${code}).`);
  }
  // Until a route is reached, errors are the framework's own. Later ones have the status that another server gave: the
  // interface would take a provider's 401 for ours.
  return !route && typeof status === 'number' && status < 500
    ? new Refusal(status, String(message))
    : undefined;
}

import type { RequestHandler, Response } from 'express';
import { isPublishedOutputPath } from '#shared/values/outside-address.js';
import type { ManagedWindow } from '../window/shell-window.js';
import { readRequestOrigin } from './request-origin.js';
import { changeResponseHeaders } from './response-headers.js';
import type { SessionHooks } from './session-hooks.js';
import type { WindowAccess } from './window-access.js';

/**
 * What the API serves to be looked at is content, often made by a model. In an origin of its own its scripts cannot
 * speak for the window whose browser they run in.
 */
const CONTENT_POLICY = 'sandbox allow-scripts allow-forms allow-popups allow-downloads';

type FrontDoorOptions = {
  access: WindowAccess;
  hooks: SessionHooks;
  /** The shell's own paths, which the server behind never sees. */
  shellRoutes: RequestHandler;
};

/**
 * Tells the requests of the windows' pages from all others and leads them through the main process's hooks. Frames
 * with an origin of their own send no cookie, so what they ask for is nobody's.
 */
export function createFrontDoor({ access, hooks, shellRoutes }: FrontDoorOptions): RequestHandler {
  return function frontDoor(req, res, next) {
    const origin = readRequestOrigin(req);
    if (!origin) {
      next();
      return;
    }
    const { url, resourceType } = origin;
    // The frame would hold the window's cookie, and the page around it could lead the user's clicks.
    if (origin.isForeignFrame) {
      res.status(403).type('text').send('Kestrelbay does not open inside other pages.');
      return;
    }
    // What a task has published is open to everybody, also in a tab beside the window's own.
    const managed = origin.isOwn && !isPublishedOutputPath(req.path) ? access.windowOf(req) : null;
    const opensDocument = resourceType === 'mainFrame' && !req.path.startsWith('/shell/');
    if (managed && opensDocument && !openDocument(managed, url)) {
      // "No content" leaves the page where it is.
      res.status(204).end();
      return;
    }
    const isFromPage = managed !== null && access.isFromPage(req, managed);
    res.locals.visitingWindow = managed;
    res.locals.requestingWindow = isFromPage ? managed : null;
    const page = managed?.window.page ?? null;
    const details = {
      url,
      method: req.method,
      resourceType,
      page,
      pageId: page?.id ?? null,
      // An inner frame's document is not asked for by the top frame.
      frame: isFromPage && resourceType !== 'subFrame' ? (page?.mainFrame ?? null) : null,
    };
    // Of the headers that requests carry, none is a list.
    if (managed) req.headers = hooks.changeRequest(details, req.headers as Record<string, string>);
    const isContent = resourceType !== 'other' && /^\/api\//i.test(req.path);
    changeResponseHeaders(res, (headers) =>
      hooks.changeResponse(details, isContent ? isolateContent(headers) : headers),
    );
    shellRoutes(req, res, next);
  };

  /** False when the application keeps the window's page from going there. */
  function openDocument(managed: ManagedWindow, url: string): boolean {
    const { documentOpened, mayNavigate } = managed.managedPage;
    if (url !== access.addressOf(managed) && !mayNavigate(url)) return false;
    documentOpened(url);
    return true;
  }
}

// For handlers behind the front door.

/** The window in whose browser something is to be shown. Who asks may be another server that has its cookie. */
export function visitingWindow(res: Response): ManagedWindow | null {
  return res.locals.visitingWindow ?? null;
}

/** The window whose page made the request. */
export function requestingWindow(res: Response): ManagedWindow | null {
  return res.locals.requestingWindow ?? null;
}

/** Only of documents that can hold scripts: browsers show no PDF in a sandbox. */
function isolateContent(headers: Record<string, string[]>): Record<string, string[]> {
  if (!/html|xml/.test(headers['content-type']?.[0] ?? '')) return headers;
  const policies = headers['content-security-policy'] ?? [];
  return { ...headers, 'content-security-policy': [...policies, CONTENT_POLICY] };
}

import express, { type RequestHandler, Router } from 'express';
import { PAGE_KEY } from '#shared/application/page-key.js';
import { errorMessage, isRecord } from '#shared/values/unknown-values.js';
import type { ShellCallEvent } from '../desktop-shell.js';
import type { ManagedWindow } from '../window/shell-window.js';
import { requestingWindow, visitingWindow } from './front-door.js';
import { forwardingPage, noticePage, openingPage } from './notice-page.js';
import { type PageReport, readPageReport } from './page-report.js';
import { composePageScript, type PageScriptConfig } from './page-script.js';
import { cookieName, type WindowAccess } from './window-access.js';

/** Images that the user saves or copies travel inside a call. */
const MAX_CALL_BYTES = '100mb';

type ShellRouteOptions = {
  access: WindowAccess;
  dispatch: (channel: string, event: ShellCallEvent, args: unknown[]) => Promise<unknown>;
  describeWindow: (managed: ManagedWindow) => PageScriptConfig;
  onReport: (managed: ManagedWindow, report: PageReport) => void;
  /** Somebody opened an address that has been used already, or never was one. */
  onStaleAddress: () => void;
};

/** What the windows' pages ask of the shell itself, on the page's own origin. */
export function createShellRoutes(options: ShellRouteOptions): RequestHandler {
  const { access, dispatch, describeWindow, onReport, onStaleAddress } = options;
  const router = Router();

  router.get('/shell/open/:ticket', (req, res) => {
    res.set({ 'Cache-Control': 'no-store', 'Referrer-Policy': 'no-referrer' });
    const opened = access.redeem(req.params.ticket);
    if (!opened) {
      // Any web page can ask for an image here, and each new address takes the place of the one that the user has.
      if (req.get('sec-fetch-dest') === 'document') onStaleAddress();
      const message = 'Each address opens Kestrelbay once. The terminal in which it runs shows a new one.';
      res.status(410).send(noticePage({ title: 'This address has been used', message }));
      return;
    }
    res.cookie(cookieName(req), opened.cookie, { httpOnly: true, sameSite: 'strict' });
    const { pathname, search } = new URL(opened.url);
    // Browsers send this part of an address to nobody. The page's first script takes it from there.
    const address = `${pathname}${search}#${PAGE_KEY}=${opened.pageKey}`;
    // A tab that comes from a page at another address would go on as a stranger. From a page of this one it does not.
    if (/^(cross|same)-site$/.test(req.get('sec-fetch-site') ?? '')) res.send(forwardingPage(address));
    else res.redirect(303, address);
  });

  router.get('/shell/opening', (_req, res) => {
    res.send(openingPage());
  });

  router.get('/shell/bridge.js', (_req, res) => {
    const managed = visitingWindow(res);
    res.set('Cache-Control', 'no-store').type('js');
    res.send(managed ? composePageScript(describeWindow(managed)) : '// Not a window of the application.\n');
  });

  router.use('/shell', (_req, res, next) => {
    if (requestingWindow(res)) next();
    else res.status(403).json({ error: 'Only a window of the application may do this' });
  });

  router.post('/shell/call', express.json({ limit: MAX_CALL_BYTES }), async (req, res) => {
    const { page } = requestingWindow(res)!.window;
    const event = { sender: page, senderFrame: page.mainFrame };
    const call: unknown = req.body;
    if (!isRecord(call) || typeof call.channel !== 'string' || !Array.isArray(call.args)) {
      res.status(400).json({ error: 'A call needs a channel and its arguments' });
      return;
    }
    try {
      res.json({ result: await dispatch(call.channel, event, call.args) });
    } catch (error) {
      // The handler's failure is the page's to hear: its promise is rejected with this text.
      res.json({ error: errorMessage(error) });
    }
  });

  router.post('/shell/report', express.json(), (req, res) => {
    const report = readPageReport(req.body);
    if (!report) {
      res.status(400).json({ error: 'Unknown report' });
      return;
    }
    onReport(requestingWindow(res)!, report);
    res.status(204).end();
  });

  return router;
}

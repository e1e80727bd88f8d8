import { createServer, type Server } from 'node:http';
import { createRequire } from 'node:module';
import type { AddressInfo } from 'node:net';
import { basename, dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import express, { type RequestHandler } from 'express';
import { visitingWindow } from './front-door.js';
import { noticePage } from './notice-page.js';

/** The letters of the interface, for pages that are shown before it. */
const FONT = '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2';

type Notice = { title: string; message: string };

type PageServerOptions = { frontDoor: RequestHandler; connectPages: (server: Server) => void };

export type PageServer = ReturnType<typeof createPageServer>;

/**
 * Serves what the application shows without its server: pages that ship with it, and plain notices. Listens only once
 * there is such a page, and answers only the windows.
 */
export function createPageServer({ frontDoor, connectPages }: PageServerOptions) {
  const folders: string[] = [];
  const notices: Notice[] = [];
  let origin: Promise<string> | null = null;

  async function fileAddress(path: string): Promise<string> {
    const folder = dirname(path);
    if (!folders.includes(folder)) folders.push(folder);
    return `${await start()}/files/${folders.indexOf(folder)}/${encodeURIComponent(basename(path))}`;
  }

  async function noticeAddress(notice: Notice): Promise<string> {
    return `${await start()}/notices/${notices.push(notice) - 1}`;
  }

  function start(): Promise<string> {
    origin ??= new Promise((resolve, reject) => {
      const server = createServer(createApp());
      connectPages(server);
      server.once('error', reject);
      // By number: a stranger on the same port of the other loopback address would share the name `localhost`.
      server.listen(0, '127.0.0.1', () => {
        resolve(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
      });
    });
    return origin;
  }

  function createApp() {
    const app = express();
    app.disable('x-powered-by');
    app.use(frontDoor);
    app.use((_req, res, next) => {
      if (visitingWindow(res)) next();
      else res.status(403).type('text').send('This page belongs to a window of Kestrelbay.');
    });
    app.use('/files/:folder', (req, res, next) => {
      const root = folders[Number(req.params.folder)];
      if (!root) return next();
      if (req.get('sec-fetch-dest') === 'document') {
        // The application knows the page by its file, wherever it is served.
        const file = pathToFileURL(join(root, decodeURIComponent(req.path)));
        visitingWindow(res)!.managedPage.documentOpened(file.href);
      }
      express.static(root, { index: false, cacheControl: false })(req, res, next);
    });
    app.get('/fonts/inter.woff2', (_req, res) => {
      // The program may lie below a folder whose name begins with a dot.
      res.sendFile(createRequire(import.meta.url).resolve(FONT), { dotfiles: 'allow' });
    });
    app.get('/notices/:index', (req, res, next) => {
      const notice = notices[Number(req.params.index)];
      if (notice) res.send(noticePage(notice));
      else next();
    });
    return app;
  }

  return { fileAddress, noticeAddress };
}

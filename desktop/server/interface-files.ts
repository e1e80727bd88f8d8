import { existsSync } from 'node:fs';
import { join } from 'node:path';
import express, { type IRouter, type RequestHandler } from 'express';

const INTERFACE_PATHS = ['/', '/projects', '/settings', '/chat', '/memory', '/search'];
const API_PATH = /^\/api\//i;
const ASSET_ENDING = /\.(js|css|png|jpg|jpeg|gif|svg|ico|woff|woff2|ttf|eot|map)$/;

const NOTICE_PAGE = `<!DOCTYPE html>
<html lang="en">
  <head><meta charset="utf-8"><title>Kestrelbay</title></head>
  <body>
    <h1>Kestrelbay Desktop</h1>
    <p>Frontend files not found. Please check the build process.</p>
    <p>API server is running at: <a href="/api/health">/api/health</a></p>
  </body>
</html>
`;

/** The first of the places where a build may have left the interface; null when none holds it. */
export function findInterfaceDir(applicationDir: string): string | null {
  const places = [applicationDir, join(applicationDir, 'desktop'), process.cwd()];
  const candidates = places.map((place) => join(place, 'dist', 'frontend'));
  return candidates.find((candidate) => existsSync(join(candidate, 'index.html'))) ?? null;
}

/** Where the libraries lie that sandboxed pages may load. In development they are there without an interface. */
export function findLibraryDir(applicationDir: string): string {
  return join(findInterfaceDir(applicationDir) ?? join(applicationDir, 'dist', 'frontend'), 'gw-lib');
}

/** Serves the built interface, or a page that says that it is missing. */
export function serveInterface(app: IRouter, interfaceDir: string | null): void {
  if (interfaceDir === null) {
    app.get('/', (_req, res) => void res.type('html').send(NOTICE_PAGE));
    return;
  }
  app.use('/gw-lib', createLibraryFiles(join(interfaceDir, 'gw-lib')));
  const files = express.static(interfaceDir);
  // An id in the API's addresses may hold "../", which would lead to the interface.
  app.use((req, res, next) => (API_PATH.test(req.path) ? next() : files(req, res, next)));
  app.get(INTERFACE_PATHS, (_req, res) => res.sendFile('index.html', { root: interfaceDir }));
}

/** Answers the addresses that only the interface itself can tell apart. Comes after every router. */
export function serveInterfaceFallback(app: IRouter, interfaceDir: string): void {
  app.use((req, res, next) => {
    if (req.method !== 'GET' || API_PATH.test(req.path) || ASSET_ENDING.test(req.path)) return next();
    res.sendFile('index.html', { root: interfaceDir }, (error) => {
      if (error && !res.headersSent) res.status(500).type('text').send('Error loading application');
    });
  });
}

/** Versioned copies of public libraries, so a browser may keep them for good. */
export function createLibraryFiles(libraryDir: string): RequestHandler {
  return express.static(libraryDir, {
    index: false,
    redirect: false,
    immutable: true,
    maxAge: '365d',
    // Sandboxed documents import from here, and their origin is opaque to every other rule.
    setHeaders: (res) => res.setHeader('Access-Control-Allow-Origin', '*'),
  });
}

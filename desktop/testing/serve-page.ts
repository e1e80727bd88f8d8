import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { build, type Rollup } from 'vite';

type Files = Map<string, string | Uint8Array>;

const CONTENT_TYPES: Record<string, string> = {
  '/': 'text/html',
  js: 'text/javascript',
  css: 'text/css',
  woff2: 'font/woff2',
};

/** Serves a part of the interface by itself, built when somebody first asks for it. Returns its address. */
export async function servePage(script: string): Promise<string> {
  let files: Promise<Files> | undefined;
  const server = createServer(async (req, res) => {
    files ??= buildPage(script);
    const { pathname } = new URL(req.url!, 'http://localhost');
    const file = (await files).get(pathname);
    res.writeHead(file ? 200 : 404, { 'Content-Type': CONTENT_TYPES[pathname.split('.').at(-1)!] ?? '' });
    res.end(file);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  server.unref();
  return `http://localhost:${(server.address() as AddressInfo).port}/`;
}

async function buildPage(script: string): Promise<Files> {
  // The configuration file yields one build, and without a watcher.
  const { output } = (await build({
    configFile: 'vite.config.ts',
    logLevel: 'error',
    build: {
      write: false,
      rollupOptions: { input: join(process.cwd(), script) },
    },
  })) as Rollup.RollupOutput;
  const built: Files = new Map(
    output.map((file) => [`/${file.fileName}`, file.type === 'chunk' ? file.code : file.source]),
  );
  const entry = output.find((file) => file.type === 'chunk' && file.isEntry)!.fileName;
  const styles = output.filter(({ fileName }) => fileName.endsWith('.css'));
  const links = styles.map(({ fileName }) => `<link rel="stylesheet" href="/${fileName}">`).join('');
  built.set(
    '/',
    `<!doctype html><html lang="en"><head>${links}</head>
    <body><div id="root"></div><script type="module" src="/${entry}"></script></body></html>`,
  );
  return built;
}

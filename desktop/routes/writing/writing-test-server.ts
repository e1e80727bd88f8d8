/*
 * Runs the content-writing routes on a test server over a temporary profile folder, with
 * substitutes for the model, the web search and the outside web. A test changes `webResults`,
 * `web` or `meanwhile.run` after the start and before its request; the routes notice because these
 * objects are read again while a request is handled. In the other direction `queries` and
 * `printed` collect what the routes handed out. The clean-up is registered with `afterAll`, so
 * `startWriting` belongs at the top of a test file or in a describe block, not inside a running
 * test.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll } from 'vitest';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { startTestServer } from '../../server/test-server.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { createTestNotebook } from '../../utils/knowledge/notebook/test-notebook.js';
import { startTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createSafeFetch } from '../../utils/system/http/safe-fetch.js';
import { createInternalImageReader } from '../../utils/system/storage/internal-images.js';
import type { SearchResult } from '../../utils/tools/web-search/search-request.js';
import { createContentWritingRoutes } from './index.js';
import { createKeywordService } from './keywords/keyword-service.js';

/** What an address answers, given its query. */
type WebAnswer = (query: URLSearchParams) => {
  status?: number;
  headers?: Record<string, string>;
  body: string | Buffer;
  /** Has to happen before the answer arrives. */
  waitFor?: Promise<unknown>;
};

/** The writing studio over an empty profile. A practice provider answers, and `webResults` is what the web knows. */
export async function startWriting() {
  const profileDir = await mkdtemp(join(tmpdir(), 'studio-'));
  afterAll(() => rm(profileDir, { recursive: true }));
  // Each successful search hands out this same array, so a test has to push into it; a new array
  // put in its place would not be seen.
  const webResults: SearchResult[] = [];
  const queries: string[] = [];
  const printed: string[] = [];
  const { provider, settings, settingsManager, writeText } = await startTestWriter();
  const web = await startWeb();
  const notebookManager = createTestNotebook().open();
  // An object rather than a bare function, so that a test can exchange `run` after the routes have
  // been built.
  const meanwhile = { run: async (): Promise<unknown> => undefined };
  const writing = await startTestServer(
    createContentWritingRoutes(
      {
        debugLog: () => {},
        reloadAnswers: () => {},
        errands: createTestErrands(),
        getProfileDir: () => profileDir,
        getKeystoneBaseDir: () => profileDir,
        keystoneIndexUtils: {
          async readIndex() {
            // The request stands still here until `run` settles, which gives a test the moment to
            // change a piece in the middle of it.
            await meanwhile.run();
            return { approved: [] };
          },
        } as never,
        settingsManager: settingsManager as never,
        writeText,
        usageLog: {} as never,
        resolvedPaths: { memoryPath: profileDir } as never,
        notebookManager,
        activeProfileId: 'anna',
        resolveInternalImage: createInternalImageReader({
          // The project id is ignored; whatever the project, the file is looked up inside the
          // profile folder.
          resolveStoragePath: async (_projectId, filePath) => resolveWithinRoot(profileDir, filePath),
        }),
        async printToPdf(html) {
          printed.push(html);
          return Buffer.from('%PDF');
        },
      },
      {
        async searchWeb({ query }) {
          // Noted before the special queries are judged, so a search that fails is found in
          // `queries` too.
          queries.push(query);
          // The two words stand for two kinds of failure: "hangs" rejects, while "offline"
          // resolves with an `error` that the caller has to look for.
          if (query === 'hangs') throw new Error('No answer came in time');
          if (query === 'offline') return { error: 'No search service could be reached' };
          return { query, provider: 'fallback', results: webResults };
        },
        safeFetch: web.safeFetch,
        keywordService: createKeywordService({ url: web.url }),
      },
    ),
  );

  const fileOf = (path: string) => join(profileDir, 'content-writing', path);

  async function writeWritingFile(path: string, content: unknown): Promise<void> {
    await mkdir(dirname(fileOf(path)), { recursive: true });
    // A string is written as it is, which lets a test plant a damaged file; anything else becomes
    // JSON.
    await writeFile(fileOf(path), typeof content === 'string' ? content : JSON.stringify(content));
  }

  async function createPiece(
    fields: Partial<WritingPiece> = {},
    writingType: WritingPiece['writingType'] = 'blog',
  ): Promise<WritingPiece> {
    // Made through the routes in two steps, as creation is given the type alone and the other
    // fields follow as a patch. What comes back is the piece as the second answer shows it.
    const { body } = await writing.post('/content/pieces', { writingType });
    const changed = await writing.patch(`/content/pieces/${body.piece.id}`, fields);
    return changed.body.piece;
  }

  return {
    ...writing,
    provider,
    webResults,
    queries,
    settings,
    notebookManager,
    memoryPath: profileDir,
    /** The outside web, by path. The keyword service is at "/". */
    web: web.answers,
    /** The pages that were printed to PDF. */
    printed,
    /** Runs between the reading of a piece with `useIdentityPrimer` and the writing of its new draft. */
    meanwhile,
    createPiece,
    writeWritingFile,
    readWritingFile: (path: string) => readFile(fileOf(path), 'utf8'),
    readPiece: async (id: string): Promise<WritingPiece> =>
      (await writing.get(`/content/pieces/${id}`)).body.piece,
    /** What the model was told last. */
    readLastPrompt: () => JSON.stringify(provider.requests.at(-1)?.body),
  };
}

/**
 * One local server plays all hosts of the outside web. `safeFetch` is told that each name has a
 * public address, but its connections are led to the local port. Only the path chooses the answer,
 * so two hosts asked for the same path answer alike.
 */
async function startWeb() {
  const answers: Record<string, WebAnswer> = {};
  const server = createServer(async (req, res) => {
    // `req.url` holds just path and query, and `URL` needs some base to parse them; the host given
    // here is not used.
    const { pathname, searchParams } = new URL(req.url!, 'http://localhost');
    // Looked up at each request, so a test can add or replace a path at any time. A path without
    // an entry answers 404 with an empty body.
    const {
      status = 200,
      headers = {},
      body,
      waitFor,
    } = answers[pathname]?.(searchParams) ?? { status: 404, body: '' };
    // Status and headers are held back as well, so the client sees nothing of the answer until the
    // promise settles.
    await waitFor;
    res.writeHead(status, headers).end(body);
  });
  // Port 0 lets the system choose a free one, and `address()` can name it only once the server
  // listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  afterAll(() => server.close());
  const { port } = server.address() as AddressInfo;
  const safeFetch = createSafeFetch({
    lookup: (_name, _options, answer) => answer(null, [{ address: '93.184.216.34', family: 4 }]),
    // Plain HTTP takes the place of HTTPS, so no certificate is needed. The given options are
    // spread first, so that host, family and port override theirs while the path and headers stay.
    httpsRequest: (options, onResponse) =>
      request({ ...options, host: '127.0.0.1', family: 4, port }, onResponse),
  });
  return { answers, safeFetch, url: `http://127.0.0.1:${port}` };
}

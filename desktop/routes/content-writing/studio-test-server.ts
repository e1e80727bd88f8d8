import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll } from 'vitest';
import type { WritingPiece } from '../../../src/shared/writing.js';
import { startTestServer } from '../../server/test-server.js';
import type { SearchResult } from '../../utils/web-search/search-request.js';
import { startChatServer } from '../chat/chat-test-server.js';
import { createContentWritingRoutes } from './index.js';

/** The writing studio over an empty profile. A practice provider answers, and `webResults` is what the web knows. */
export async function startStudio() {
  const profileDir = await mkdtemp(join(tmpdir(), 'studio-'));
  afterAll(() => rm(profileDir, { recursive: true }));
  const webResults: SearchResult[] = [];
  const queries: string[] = [];
  const meanwhile = { run: async (): Promise<unknown> => undefined };
  const studio = await startTestServer(
    createContentWritingRoutes(
      {
        debugLog: () => {},
        getProfileDir: () => profileDir,
        getKeystoneBaseDir: () => profileDir,
        keystoneIndexUtils: {
          async readIndex() {
            await meanwhile.run();
            return { approved: [] };
          },
        } as never,
        settingsManager: { getSettings: () => ({}) } as never,
        usageLog: {} as never,
      },
      {
        async searchWeb({ query }) {
          queries.push(query);
          return { query, provider: 'fallback', results: webResults };
        },
      },
    ),
  );
  // The server that starts last is the one that the application's own calls reach.
  const { provider } = await startChatServer();

  const fileOf = (path: string) => join(profileDir, 'content-writing', path);

  async function writeStudioFile(path: string, content: unknown): Promise<void> {
    await mkdir(dirname(fileOf(path)), { recursive: true });
    await writeFile(fileOf(path), typeof content === 'string' ? content : JSON.stringify(content));
  }

  async function createPiece(
    fields: Partial<WritingPiece> = {},
    writingType: WritingPiece['writingType'] = 'blog',
  ): Promise<WritingPiece> {
    const { body } = await studio.post('/content/pieces', { writingType });
    const changed = await studio.patch(`/content/pieces/${body.piece.id}`, fields);
    return changed.body.piece;
  }

  return {
    ...studio,
    provider,
    webResults,
    queries,
    /** Runs between the reading of a piece with `useIdentityPrimer` and the writing of its new draft. */
    meanwhile,
    createPiece,
    writeStudioFile,
    readStudioFile: (path: string) => readFile(fileOf(path), 'utf8'),
    readPiece: async (id: string): Promise<WritingPiece> =>
      (await studio.get(`/content/pieces/${id}`)).body.piece,
    /** What the model was told last. */
    readLastPrompt: () => JSON.stringify(provider.requests.at(-1)?.body),
  };
}

/*
 * Connects three GET routes to the code that reads the memory folder: one for the sources, one for
 * the files of a subfolder, one for a file's content. Sources and contents are sent whole, while a
 * list of files is streamed piece by piece as JSON put together by hand in writeList. Failures
 * before an answer has begun get the message of their route.
 */
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { Router } from 'express';
import type { MemorySources, SourceFiles } from '#shared/memory/memory-sources.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';
import { createFileList } from './list-files.js';
import { listMemorySources } from './list-sources.js';
import { readSourceContent } from './source-content.js';

type SourceParams = Omit<SourceFiles, 'files'>;

/** Shows what lies in the memory folder: its sources, their files, and a file's content. */
export function createMemorySourceRoutes({
  resolvedPaths,
  debugLog,
}: Pick<MemoryRoutesContext, 'resolvedPaths' | 'debugLog'>) {
  const { memoryPath } = resolvedPaths;
  // Made once for the router, since it keeps the last list between requests; made anew for each
  // request, it would have nothing to compare with.
  const listSourceFiles = createFileList();
  const router = Router();

  router.get('/memory-sources', onFailure({ error: 'Failed to scan memory sources' }), async (_req, res) => {
    res.json({ sources: await listMemorySources(memoryPath, debugLog) } satisfies MemorySources);
  });

  router.get(
    '/memory-sources/:source/:subfolder/files',
    onFailure({ error: 'Failed to scan files' }),
    async (req, res) => {
      const { source, subfolder } = req.params as SourceParams;
      // This ends before the first byte is sent, so a folder that cannot be listed still gets a
      // proper error answer.
      const files = await listSourceFiles({ memoryPath, source, subfolder, debugLog });
      // Who closes the page early needs no answer.
      await pipeline(Readable.from(writeList({ source, subfolder }, files)), res.type('json')).catch(
        () => {},
      );
    },
  );

  router.get(
    '/memory-sources/:source/:subfolder/content/:filename',
    onFailure({ error: 'Failed to fetch file content' }),
    async (req, res) => {
      const { filename, ...folder } = req.params as SourceParams & { filename: string };
      const content = await readSourceContent({ memoryPath, ...folder, filename });
      if (!content) throw new Refusal(404, 'File not found');
      res.set(content.headers).send(content.body);
    },
  );

  return router;
}

async function* writeList(
  folder: SourceParams,
  files: AsyncIterable<Buffer>,
): AsyncGenerator<string | Buffer> {
  // {"source":"Claude","subfolder":"imported"} loses its last brace and goes on with ,"files":[ so
  // that the pieces, which bring their own commas, complete the object.
  yield `${JSON.stringify(folder).slice(0, -1)},"files":[`;
  yield* files;
  yield ']}';
}

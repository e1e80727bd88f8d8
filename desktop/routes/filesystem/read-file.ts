import { readFile, stat } from 'node:fs/promises';
import { Router } from 'express';
import { decodeText } from '#base/text/decode-text.js';
import type { FileContent, FileLocation, FileStatus, WordFileContent } from '#shared/projects/files.js';
import type { TextVersionAnswer, TextVersionList } from '#shared/texts/text-versions.js';
import { errorMessage, textOf } from '#shared/values/unknown-values.js';
import { readDocxText, readFormattedFile } from '../../utils/imports/documents/document-text.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { listFileVersions, openFileVersions } from '../../utils/system/storage/file-versions.js';
import type { FindFile } from './find-file.js';

export function createReadRoutes(findFile: FindFile) {
  const router = Router();

  router.post('/fs/read', onFailure({ status: 400 }), async (req, res) => {
    const { path } = await findFile(req.body);
    const { encoding } = req.body;
    const words = encoding === 'words' ? await readWords(path) : null;
    res.json({ content: words ?? (await readContent(path, encoding)) } satisfies FileContent);
  });

  router.post('/fs/read-docx', onFailure({ status: 400 }), async (req, res) => {
    const { path } = await findFile(req.body, { describeMissing: () => 'File not found' });
    if (!/\.docx$/i.test(path)) throw new Refusal(400, 'File must be a .docx file');
    const text = await readDocxText(path);
    if (text === null) throw new Refusal(415, 'word/document.xml not found in .docx file');
    res.json({ success: true, content: text, text } satisfies WordFileContent);
  });

  /** What a text file was before somebody replaced it. Without an `id`, what there is. */
  router.get('/fs/versions', onFailure({ error: 'Failed to read earlier versions:' }), async (req, res) => {
    const { path } = await findFile(req.query);
    const { id } = req.query;
    if (id === undefined) {
      res.json({ versions: await listFileVersions(path) } satisfies TextVersionList);
      return;
    }
    const text = await openFileVersions(path)?.read(textOf(id));
    if (typeof text !== 'string') throw new Refusal(404, 'Version not found');
    res.json({ text } satisfies TextVersionAnswer);
  });

  router.get('/fs/status', onFailure({ error: 'Failed to look for the file' }), async (req, res) => {
    const found = await findFile(req.query, { allowMedia: true }).catch((error) => {
      if (error instanceof Refusal && error.status === 404) return null;
      throw error;
    });
    const stats = found && (await stat(found.path));
    const file = stats && { bytes: stats.size, modifiedAt: stats.mtime.toISOString() };
    res.json({ file } satisfies FileStatus);
  });

  router.get('/fs/locate', onFailure({ error: 'Failed to locate file' }), async (req, res) => {
    const { path } = await findFile(req.query, { allowMedia: true });
    res.json({ absPath: path } satisfies FileLocation);
  });

  return router;
}

async function readContent(path: string, encoding: unknown): Promise<string> {
  const bytes = await readFile(path);
  // The interface says by itself what it shows of a file that is no text.
  return encoding === 'base64' ? bytes.toString('base64') : (decodeText(bytes) ?? bytes.toString());
}

/** Of a PDF or a Word document, whose bytes are no text. */
async function readWords(path: string): Promise<string | null> {
  try {
    return await readFormattedFile(path);
  } catch (error) {
    throw new Refusal(415, errorMessage(error));
  }
}

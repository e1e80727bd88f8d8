import { readFile } from 'node:fs/promises';
import { Router } from 'express';
import { decodeText } from '../../../src/backend/base/text/decode-text.js';
import type { FileContent, FileLocation, WordFileContent } from '../../../src/shared/files.js';
import { failWith, Refusal } from '../../utils/http/refusal.js';
import { readDocxText } from '../../utils/storage/docx-text.js';
import type { FindFile } from './find-file.js';

export function createReadRoutes(findFile: FindFile) {
  const router = Router();

  router.post(
    '/fs/read',
    async (req, res) => {
      const { path } = await findFile(req.body);
      const bytes = await readFile(path);
      // The interface says by itself what it shows of a file that is no text.
      const content =
        req.body.encoding === 'base64' ? bytes.toString('base64') : (decodeText(bytes) ?? bytes.toString());
      res.json({ content } satisfies FileContent);
    },
    failWith((message) => message || 'Failed to read file content.', 400),
  );

  router.post(
    '/fs/read-docx',
    async (req, res) => {
      const { path } = await findFile(req.body, { describeMissing: () => 'File not found' });
      if (!/\.docx$/i.test(path)) throw new Refusal(400, 'File must be a .docx file');
      const text = await readDocxText(path);
      if (text === null) throw new Refusal(415, 'word/document.xml not found in .docx file');
      res.json({ success: true, content: text, text } satisfies WordFileContent);
    },
    failWith((message) => message || 'Failed to extract text from DOCX file.', 400),
  );

  router.get(
    '/fs/locate',
    async (req, res) => {
      const { path } = await findFile(req.query, { allowMedia: true });
      res.json({ absPath: path } satisfies FileLocation);
    },
    failWith(() => 'Failed to locate file'),
  );

  return router;
}

import { Router } from 'express';
import type { BatchConversion, ConversionResult, ConverterSources } from '../../../src/shared/converter.js';
import { errorMessage, listOf, recordOf, textOf } from '../../../src/shared/unknown-values.js';
import { convertSingleFileToProjectEmbedded } from '../../utils/imports/conversions/converter/convert-file.js';
import { listConverterSources } from '../../utils/imports/conversions/converter/list-sources.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ImportRoutesContext } from './import-routes-context.js';

type ConverterRoutesContext = Pick<
  ImportRoutesContext,
  'debugLog' | 'memoryManager' | 'projectIndexUtils' | 'resolvedPaths'
>;

/** Turns imported conversations into projects of the canvas. */
export function createConverterRoutes(context: ConverterRoutesContext) {
  const { debugLog } = context;
  const router = Router();

  router.get('/converter/sources', async (_req, res) => {
    try {
      const providers = await listConverterSources(context);
      res.json({ success: true, providers } satisfies ConverterSources);
    } catch (error) {
      debugLog('[converter] the sources could not be listed');
      res.status(500).json({ error: errorMessage(error) || 'Failed to scan sources' });
    }
  });

  router.post('/converter/batch-convert', async (req, res) => {
    const { source, filenames } = recordOf(req.body);
    if (!textOf(source) || listOf(filenames).length === 0) {
      throw new Refusal(400, 'source and filenames[] required');
    }
    const answer: BatchConversion = { success: true, converted: [], errors: [] };
    for (const filename of listOf(filenames).map(String)) {
      try {
        const file = { source: textOf(source), subfolder: 'imported', filename };
        answer.converted.push({ filename, ...(await convertSingleFileToProjectEmbedded(file, context)) });
      } catch (error) {
        answer.errors.push({ filename, error: errorMessage(error) });
      }
    }
    res.json(answer);
  });

  router.post('/convert-file', async (req, res) => {
    const body = recordOf(req.body);
    const [source, subfolder, filename] = [body.source, body.subfolder, body.filename].map(textOf);
    if (!source || !subfolder || !filename) {
      throw new Refusal(400, 'Missing required parameters: source, subfolder, filename');
    }
    try {
      const file = { source, subfolder, filename };
      res.json((await convertSingleFileToProjectEmbedded(file, context)) satisfies ConversionResult);
    } catch (error) {
      debugLog('[converter] a file could not be converted');
      res.status(500).json({ error: 'Failed to convert file', details: errorMessage(error) });
    }
  });

  return router;
}

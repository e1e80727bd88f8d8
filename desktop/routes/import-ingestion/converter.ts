/*
 * Serves the routes that list, search, preview and convert imported conversations, and that record
 * how much of one a project already holds. Both convert routes go through the same single-file
 * conversion: one answers for a single file, the other collects results and errors over a list.
 * The index of projects is the shared state: the source list and the later-messages route read it,
 * and the taken-messages route writes it. The reload of windows is delayed by a timer that lives
 * as long as the router.
 */
import { join } from 'node:path';
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { validatePathId } from '#base/paths/path-policy.js';
import type {
  BatchConversion,
  ConversionResult,
  FoundChats,
  LaterMessages,
  TakenMessages,
} from '#shared/imports/converter.js';
import { errorMessage, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { requireProject } from '../../utils/canvas/projects/require-project.js';
import { convertSingleFileToProjectEmbedded } from '../../utils/imports/conversions/converter/convert-file.js';
import { findChats } from '../../utils/imports/conversions/converter/find-chats.js';
import { readLaterMessages } from '../../utils/imports/conversions/converter/later-messages.js';
import { listStagedImages } from '../../utils/imports/conversions/converter/staged-images.js';
import { answerSurvey } from '../../utils/system/file-surveys/answer-survey.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { sendFile, WITHOUT_SCRIPTS } from '../../utils/system/http/send-file.js';
import type { ImportRoutesContext } from './import-routes-context.js';

type ConverterRoutesContext = Pick<
  ImportRoutesContext,
  'clock' | 'debugLog' | 'memoryManager' | 'projectIndexUtils' | 'reloadAnswers' | 'resolvedPaths'
>;

/**
 * Counted from the last single conversion: with conversions at 0, 400 and 900 ms, one reload
 * follows at 1900 ms.
 */
const QUIET_MS = 1000;

/** Turns imported conversations into projects of the canvas. */
export function createConverterRoutes(context: ConverterRoutesContext) {
  const { clock = systemClock, reloadAnswers } = context;
  const router = Router();
  // Starts as a function that does nothing, so the first call of tellWindows needs no check.
  let cancelNews = () => {};

  /** Where hundreds are converted one after the other, windows that asked anew for each would take most of the time. */
  function tellWindows(): void {
    // Dropping the pending reload before planning the next one is what turns a series of
    // conversions into one reload.
    cancelNews();
    cancelNews = clock.after(QUIET_MS, () => reloadAnswers(''));
  }

  router.get('/converter/sources', async (_req, res) => {
    const { memoryPath } = context.resolvedPaths;
    const converted = await listConverted(context);
    await answerSurvey(res, 'converterSources', { memoryPath, converted });
  });

  router.get('/converter/search', async ({ query }, res) => {
    res.json((await findChats(context.memoryManager, textOf(query.q))) satisfies FoundChats);
  });

  router.get('/converter/picture', async ({ query }, res) => {
    const { memoryPath } = context.resolvedPaths;
    // The source becomes part of a folder path, so it is checked first. A bad source gets the same
    // 404 as an unknown picture.
    const source = validatePathId(query.source);
    if (!source.ok) throw new Refusal(404, 'Picture not found');
    const staged = await listStagedImages({ source: source.value, memoryPath });
    // The path is built from the name that the listing gives back, not from the text of the query.
    const fileName = staged.find(textOf(query.name));
    if (!fileName) throw new Refusal(404, 'Picture not found');
    await sendFile(res.set(WITHOUT_SCRIPTS), join(staged.folder, fileName));
  });

  router.post('/converter/batch-convert', async (req, res) => {
    const { source, filenames } = recordOf(req.body);
    // Refused before the first conversion, so a request without names changes nothing.
    if (!textOf(source) || listOf(filenames).length === 0) {
      throw new Refusal(400, 'source and filenames[] required');
    }
    const answer: BatchConversion = { success: true, converted: [], errors: [] };
    // The files are converted one after the other. A failure is noted under its file name and the
    // loop goes on, so success stays true even then and callers have to look at errors.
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

  router.post('/convert-file', onFailure({ error: 'Failed to convert file' }), async (req, res) => {
    const body = recordOf(req.body);
    const [source, subfolder, filename] = [body.source, body.subfolder, body.filename].map(textOf);
    if (!source || !subfolder || !filename) {
      throw new Refusal(400, 'Missing required parameters: source, subfolder, filename');
    }
    // Just the boolean true counts; the text 'true' is taken as false.
    const file = { source, subfolder, filename, isTitled: body.isTitled === true };
    const result: ConversionResult = await convertSingleFileToProjectEmbedded(file, context);
    // Reached after a conversion that worked; one that throws leaves the windows alone.
    tellWindows();
    res.json(result);
  });

  router.post('/converter/later-messages', async (req, res) => {
    const index = await context.projectIndexUtils.loadProjectsIndex();
    const project = requireProject(index, textOf(recordOf(req.body).projectId));
    res.json((await readLaterMessages(project, context)) satisfies LaterMessages);
  });

  router.post('/converter/taken-messages', async (req, res) => {
    const { projectId, messageCount, lastMessageId } = recordOf(req.body);
    // The project is changed in place inside the callback, and the index is handed back from
    // there.
    await context.projectIndexUtils.updateProjectsIndex((index) => {
      const taken: TakenMessages = {
        messageCount: Number(messageCount) || 0,
        lastMessageId: textOf(lastMessageId) || undefined,
      };
      // An undefined lastMessageId is copied too, so a request without one clears the id that was
      // noted before.
      Object.assign(requireProject(index, textOf(projectId)), taken);
      return index;
    });
    res.json({ success: true });
  });

  return router;
}

/** Of those of which a project was made that still exists, how much of them it has. */
async function listConverted({
  debugLog,
  projectIndexUtils,
}: ConverterRoutesContext): Promise<Map<string, TakenMessages>> {
  try {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    // Of several, the latest that is not archived is the one that opens.
    const inOrder = [
      ...projects.filter(({ archived }) => archived),
      ...projects.filter(({ archived }) => !archived),
    ];
    // A later entry replaces an earlier one with the same key. If an archived and an open project
    // stem from the same source and file, the open one comes last and its counts stay.
    return new Map(
      inOrder.map(({ source, originalFile, messageCount, lastMessageId }) => [
        `${source}/${originalFile}`,
        { messageCount, lastMessageId },
      ]),
    );
  } catch {
    // An empty map lets the survey of sources still be answered.
    debugLog('[converter] the list of projects cannot be read, so no conversation is marked as converted');
    return new Map();
  }
}

/*
 * Serves the files that tasks wrote: two routes publish a file as it is, one returns the beginning
 * of a file as JSON, and one shows a file or the folder on the desktop. Each handler looks up the
 * task first and builds the folder from the id of the task found. File names from a request go
 * through findFile, whereas "latest" picks from the folder's own listing. The two publishing
 * routes also demand exposeHttp and end in publish, which sets the headers before the file is
 * sent.
 */
import { open, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { type Response, Router } from 'express';
import { readFolder } from '#base/files/read-folder.js';
import type { ScheduledTask, TaskOutputContent } from '#shared/plans/scheduled-tasks.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import {
  findOutputPath,
  getTaskOutputDir,
  isSafeOutputName,
} from '../../utils/jobs/scheduled-tasks/task-folders.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { sendFile } from '../../utils/system/http/send-file.js';

type OutputContext = Pick<RouteContext, 'revealPath' | 'openFolder'> & {
  requireTask: (id: string) => Promise<ScheduledTask>;
  getRoot: () => string;
};

/**
 * 262,144 bytes. It limits what is read into memory for the JSON answer; published files are not
 * cut.
 */
const MAX_CONTENT_BYTES = 256 * 1024;

/**
 * What tasks have written. Whoever reaches this server may read the output of a task that publishes it, such as a display
 * in the kitchen; the other routes need the token.
 */
export function createOutputRoutes({ requireTask, getRoot, revealPath, openFolder }: OutputContext) {
  const router = Router();
  const findFolder = (taskId: string) => getTaskOutputDir(getRoot(), taskId);

  // The name is checked before the disk is touched: "../x" gives 400. A missing file, a folder and
  // a failing stat all give the same 404.
  async function findFile(taskId: string, name: string): Promise<string> {
    if (!isSafeOutputName(name)) throw new Refusal(400, 'invalid filename');
    const path = findOutputPath(findFolder(taskId), name);
    const isFile = await stat(path).then(
      (found) => found.isFile(),
      () => false,
    );
    if (!isFile) throw new Refusal(404, 'output file not found');
    return path;
  }

  // Must be registered before the :filename route, which would otherwise take "latest" for the
  // name of a file.
  router.get('/scheduled-tasks/:id/output/latest', async ({ params }, res) => {
    const task = await requireTask(params.id);
    if (!task.exposeHttp) {
      throw new Refusal(404, 'output not exposed (toggle exposeHttp on the task)');
    }
    await publish(res, await findLatest(findFolder(task.id)));
  });

  router.get('/scheduled-tasks/:id/output/:filename', async ({ params }, res) => {
    const task = await requireTask(params.id);
    if (!task.exposeHttp) throw new Refusal(404, 'output not exposed');
    await publish(res, await findFile(task.id, params.filename));
  });

  /** Whoever wants what a certain run has written tells when that was. */
  router.get('/scheduled-tasks/:id/output-content/:filename', async ({ params, query }, res) => {
    const { id, filename } = params;
    const task = await requireTask(id);
    const path = await findFile(task.id, filename);
    // Without a readable time this is NaN, the comparison below is false, and the file is returned
    // whatever its age.
    const writtenAt = Date.parse(textOf(query.writtenAt));
    // File times can have fractions of a millisecond that a date text lacks. Without rounding
    // down, a file of 1000.7 would count as later than its own time of 1000.
    if (Math.floor((await stat(path)).mtimeMs) > writtenAt) {
      throw new Refusal(410, 'A later run has written this file anew.');
    }
    res.json({ filename, ...(await readStart(path)) } satisfies TaskOutputContent);
  });

  router.post('/scheduled-tasks/:id/reveal-output', async ({ params, body }, res) => {
    const task = await requireTask(params.id);
    const filename = textOf(recordOf(body).filename);
    if (filename) {
      await revealPath(await findFile(task.id, filename));
    } else {
      const folder = findFolder(task.id);
      // Looked up first, so that a task that has not written anything gives a 404 before
      // openFolder is called.
      await stat(folder).catch(() => refuse('no output yet'));
      await openFolder(folder);
    }
    res.json({ ok: true });
  });

  return router;
}

/**
 * A page that a task has written gets an origin of its own: with this server's it could act for the user. It may still read
 * the files beside it, like everybody.
 */
async function publish(res: Response, path: string): Promise<void> {
  // The sandbox lacks allow-same-origin, so the page's origin is opaque and its requests for
  // neighbouring files count as cross-origin; the * lets it read the answers. With nosniff the
  // browser keeps to the declared content type.
  res.set({
    'Content-Security-Policy': 'sandbox allow-scripts allow-forms allow-popups allow-modals allow-downloads',
    'Access-Control-Allow-Origin': '*',
    'X-Content-Type-Options': 'nosniff',
  });
  await sendFile(res, path);
}

async function findLatest(folder: string): Promise<string> {
  const entries = await readFolder(folder).catch(() => refuse('no output yet — run the task at least once'));
  // Subfolders are not searched and hidden files do not count, however new they are.
  const names = entries.filter((entry) => entry.isFile() && !entry.name.startsWith('.'));
  const files = await Promise.all(
    names.map(async ({ name }) => {
      const path = join(folder, name);
      return { path, time: (await stat(path)).mtimeMs };
    }),
  );
  // Newest first. An empty list gives undefined here and the 404 below.
  const latest = files.toSorted((a, b) => b.time - a.time)[0];
  return latest?.path ?? refuse('no output files');
}

async function readStart(path: string): Promise<Omit<TaskOutputContent, 'filename'>> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    // Reads no more than the limit. A read may fill less than the buffer, so only bytesRead bytes
    // are decoded.
    const { buffer, bytesRead } = await file.read(Buffer.alloc(Math.min(size, MAX_CONTENT_BYTES)));
    // For 262,143 letters x and an é of two bytes, size is 262,145: the cut falls inside the é,
    // and stream mode holds back its first byte instead of showing a replacement sign. A file of
    // exactly 262,144 bytes is not truncated.
    const truncated = size > MAX_CONTENT_BYTES;
    // A letter that the cut went through is left out.
    const content = new TextDecoder().decode(buffer.subarray(0, bytesRead), { stream: truncated });
    return { content, bytes: size, truncated };
  } finally {
    await file.close();
  }
}

function refuse(message: string): never {
  throw new Refusal(404, message);
}

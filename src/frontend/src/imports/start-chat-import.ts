/*
 * Sends an export to the server, either as uploaded files or as the path of a folder, and
 * announces what came of it. Both ways make steps for the service's work list, and each step goes
 * through one shared request function. That function also decides how a stop is carried out,
 * depending on whether the server has a job running.
 */
import { getJson } from '#lib/server/api.js';
import type { WorkStep } from '#lib/work/work-list.js';
import type { ChatService } from './chat-services.js';
import { announceOutcome } from './chosen-tab.js';
import { cancelJob, findRunningJob } from './import-jobs.js';
import { addUp, type ChatAnswer, describeChatWork } from './outcome.js';

/** Imports the files of an export one after another. Throws when they are not what is needed. */
export function importChatFiles(service: ChatService, files: File[]): void {
  // Planned before anything is started, so an error about unfit files reaches the caller directly
  // and not the dropped promise below.
  const uploads = service.planUploads(files);
  void run(
    service,
    uploads.map(({ name, path, files, leftOut = {} }) => {
      const body = new FormData();
      for (const [field, file] of Object.entries(files)) body.append(field, file);
      const upload = async (signal: AbortSignal) => {
        const answer = await send(service, path, { body }, signal);
        // What the plan itself left out is added to what the server reports, so the outcome tells
        // of both.
        return { ...answer, leftOut: addUp([answer.leftOut ?? {}, leftOut]) };
      };
      return { name, run: upload };
    }),
  );
}

export function importChatFolder(service: ChatService, directoryPath: string): void {
  const request = {
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ directoryPath }),
  };
  // The assertion makes it the caller's duty to come here just with a service that has a folder
  // import.
  const { path } = service.folder!;
  void run(service, [{ name: directoryPath, run: (signal) => send(service, path, request, signal) }]);
}

async function run(service: ChatService, steps: WorkStep<ChatAnswer>[]): Promise<void> {
  const work = await service.imports.start(steps);
  if (work) announceOutcome(service.id, service.name, describeChatWork(work, service.name));
}

async function send(
  service: ChatService,
  path: string,
  request: RequestInit,
  stopSignal: AbortSignal,
): Promise<ChatAnswer> {
  // The request has its own controller because a stop must not always cut it off: its answer
  // carries the counts of what was read.
  const sending = new AbortController();
  const stop = async () => {
    // A failed lookup counts as no job, and the request is then aborted.
    const job = await findRunningJob(service.jobTypes).catch(() => undefined);
    // Once the server is at work, only it can stop, and then tells what it has read.
    if (job) await cancelJob(job.id).catch(() => {});
    else sending.abort();
  };
  stopSignal.addEventListener('abort', stop);
  try {
    return await getJson<ChatAnswer>(path, { ...request, method: 'POST', signal: sending.signal });
  } finally {
    // Without this, a later abort of the same signal would cancel whatever job of these types runs
    // by then.
    stopSignal.removeEventListener('abort', stop);
  }
}

/*
 * Sends a chat import through a background job and a queue, and hands its summary back. The job
 * starts before the import's turn in the queue comes, so an import that still waits is already
 * listed and can be cancelled. The importer's progress reaches the channel, the log and the job,
 * while its options carry the question whether to stop. The queue belongs to the module, so
 * separately created runners share it, with the memory path as its key.
 */
import { createWorkQueue } from '#base/files/work-queue.js';
import type { ImportSummary } from '../../../src/backend/server/utils/importers/importer-contract.js';
import type { Importers } from '../../../src/backend/server/utils/importers/importers.js';
import { runImporter } from '../../../src/backend/server/utils/importers/run-importer.js';
import type { ImportRoutesContext } from './import-routes-context.js';
import type { ProgressChannel } from './progress-channel.js';
import { type ImportJob, runAsJob } from './run-as-job.js';

/**
 * An importer whose result is no ImportSummary maps to never, which drops its name from the union.
 */
type ChatImporterName = {
  [Name in keyof Importers]: Awaited<ReturnType<Importers[Name]>> extends ImportSummary ? Name : never;
}[keyof Importers];

type Summary<Name extends ChatImporterName> = Awaited<ReturnType<Importers[Name]>>;

export type ChatImport<Name extends ChatImporterName> = {
  importer: Name;
  input: Parameters<Importers[Name]>[0];
  channel?: ProgressChannel;
  job: Pick<ImportJob<Summary<Name>>, 'type' | 'options' | 'summarize'>;
};

export type ChatImportContext = Pick<ImportRoutesContext, 'debugLog' | 'jobHelpers' | 'resolvedPaths'>;

const LOG_STEP = 10;

/** Two imports at once would not see each other's messages, and store twice what both bring. */
const imports = createWorkQueue();

/** Runs the importers of chat histories, and tells everybody concerned how they go on. */
export function createChatImportRunner({ debugLog, jobHelpers, resolvedPaths }: ChatImportContext) {
  const { memoryPath } = resolvedPaths;
  return async function runChatImport<Name extends ChatImporterName>({
    importer,
    input,
    channel,
    job,
  }: ChatImport<Name>): Promise<Summary<Name>> {
    const importJob: ImportJob<Summary<Name>> = {
      ...job,
      // Stands after the spread to take the place of the caller's summarize, whose fields it keeps
      // while adding leftOut.
      summarize: (summary) => ({ ...job.summarize(summary), leftOut: summary.leftOut }),
      onProgress(current, total, message) {
        channel?.send({ progress: true, current, total, message });
        // With a total of 25, the steps 10, 20 and 25 are logged.
        if (current % LOG_STEP === 0 || current === total) debugLog('[API] import progress');
      },
    };
    const summary = await runAsJob(jobHelpers, importJob, async (run): Promise<Summary<Name>> => {
      const options = { baseMemoryPath: memoryPath, ...run };
      const runAlone = async () => (await runImporter(importer, input, options)) as Summary<Name>;
      return await imports.run(memoryPath, runAlone);
    });
    debugLog('[API] import ended');
    return summary;
  };
}

/** What a job keeps of the summary, in which the texts of its errors may be many. */
export function countResults({ imported, skippedDuplicates, conversations, errors }: ImportSummary) {
  return { imported, skippedDuplicates, conversations, errors: errors.length };
}

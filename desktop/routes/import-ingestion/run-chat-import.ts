import { createWorkQueue } from '#base/files/work-queue.js';
import type { JobType } from '#shared/jobs/job-names.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ImportSummary } from '../../../src/backend/server/utils/importers/importer-contract.js';
import type { Importers } from '../../../src/backend/server/utils/importers/importers.js';
import { runImporter } from '../../../src/backend/server/utils/importers/run-importer.js';
import type { ImportRoutesContext } from './import-routes-context.js';
import type { ProgressChannel } from './progress-channel.js';

type ChatImporterName = {
  [Name in keyof Importers]: Awaited<ReturnType<Importers[Name]>> extends ImportSummary ? Name : never;
}[keyof Importers];

type Summary<Name extends ChatImporterName> = Awaited<ReturnType<Importers[Name]>>;

export type ChatImport<Name extends ChatImporterName> = {
  importer: Name;
  input: Parameters<Importers[Name]>[0];
  /** For the log. */
  service: string;
  channel?: ProgressChannel;
  /** Shows the import among the background jobs, where it can be cancelled. */
  job?: { type: JobType; options: JsonRecord; summarize: (summary: Summary<Name>) => JsonRecord };
};

export type ChatImportContext = Pick<ImportRoutesContext, 'debugLog' | 'jobHelpers' | 'resolvedPaths'>;

/** Their links can wait for the night. */
const EMBED_OPTIONS = { continuous: true, topNeighbors: 0, batchSize: 2000 };
const LOG_STEP = 10;

/** Two imports at once would not see each other's messages, and store twice what both bring. */
const imports = createWorkQueue();

/** Runs the importers of chat histories, and tells everybody concerned how they go on. */
export function createChatImportRunner({ debugLog, jobHelpers, resolvedPaths }: ChatImportContext) {
  return async function runChatImport<Name extends ChatImporterName>(
    chatImport: ChatImport<Name>,
  ): Promise<Summary<Name>> {
    const { importer, input, service, channel } = chatImport;
    const job = chatImport.job && jobHelpers?.startExternalJob(chatImport.job.type, chatImport.job.options);

    function onProgress(current: number, total: number, message?: string) {
      channel?.send({ progress: true, current, total, message });
      const percent = total === 0 ? 0 : (current / total) * 100;
      jobHelpers?.setJobProgress(job, percent, message ?? `${current}/${total}`);
      if (current % LOG_STEP === 0 || current === total) {
        debugLog(`[API] ${service} import progress: ${current}/${total}`);
      }
    }

    try {
      const options = {
        baseMemoryPath: resolvedPaths.memoryPath,
        onProgress,
        shouldCancel: () => job?.cancelRequested ?? false,
      };
      const run = async () => (await runImporter(importer, input, options)) as Summary<Name>;
      const summary = await imports.run(options.baseMemoryPath, run);
      jobHelpers?.completeExternalJob(job, {
        ...chatImport.job?.summarize(summary),
        leftOut: summary.leftOut,
        ...(summary.cancelled && { cancelled: true }),
      });
      debugLog(`[API] ${service} import ended with ${summary.errors.length} errors`);
      return summary;
    } catch (error) {
      jobHelpers?.failExternalJob(job, error);
      throw error;
    } finally {
      // Also what a cancelled or failed import has brought.
      embedNewMemories(jobHelpers);
    }
  };
}

/** What a job keeps of the summary, in which the texts of its errors may be many. */
export function countResults({ imported, skippedDuplicates, conversations, errors }: ImportSummary) {
  return { imported, skippedDuplicates, conversations, errors: errors.length };
}

/** New memories are found by meaning once they are embedded. */
export function embedNewMemories(jobHelpers: ChatImportContext['jobHelpers']): void {
  jobHelpers?.startJob('embed-index', EMBED_OPTIONS);
}

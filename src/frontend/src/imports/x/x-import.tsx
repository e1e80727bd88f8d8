/*
 * Lays out the three steps of the X import: ask for the archive, import its folder, keep up
 * through the account. Both kinds of import share one work list, so one outcome notice at the top
 * serves either, and while one runs the controls for both are disabled.
 */
import { ExportSourceHint } from '../export-source-hint.js';
import { FolderField } from '../folder-field.js';
import { GuideStep } from '../guide-step.js';
import { isUnderWay, useImportJob } from '../import-jobs.js';
import { OutcomeNotice } from '../outcome-notice.js';
import { StoredRetweets } from './stored-retweets.js';
import { XAccount } from './x-account.js';
import { describeXImport, importXArchive, X_JOBS, xImports } from './x-imports.js';

/** The user's own tweets: all of them from an archive, the latest ones from the account. */
export function XImport() {
  const work = xImports.useWork();
  const job = useImportJob(X_JOBS);
  // The work list knows what was begun here, the job also what was begun elsewhere. Either is
  // enough to block a second import.
  const isRunning = Boolean(work?.isRunning || (job && isUnderWay(job)));
  // Comes from the work list alone: after an import begun elsewhere there is no notice, and
  // `XAccount` may then tell its problem.
  const outcome = work && !work.isRunning ? describeXImport(work) : null;
  return (
    <div>
      {outcome && <OutcomeNotice outcome={outcome} />}
      <StoredRetweets />
      <GuideStep n={1} title="Ask X for your archive">
        <ExportSourceHint
          title="Archive of your X account"
          description="On X: Settings → Your account → Download an archive of your data. It takes a day or more until X has it ready. It holds every tweet that you ever wrote."
          externalLink="https://x.com/settings/download_your_data"
          fileHint="twitter-….zip"
          pathHint="data/tweets.js"
        />
      </GuideStep>
      <GuideStep n={2} title="Unpack it and choose the folder">
        <FolderField
          label="Folder of the X archive"
          hint="The folder that holds “data”. Nothing in it is changed"
          actionLabel="Import folder"
          disabled={isRunning}
          onChoose={importXArchive}
        />
      </GuideStep>
      <GuideStep n={3} title="Keep up with new tweets" last>
        <XAccount isImporting={isRunning} isFailureTold={outcome?.hasFailed ?? false} />
      </GuideStep>
    </div>
  );
}

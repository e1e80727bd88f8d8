/*
 * Puts the two sources of Cursor chats on one screen: the editor's own workspaces first, and below
 * them, in a section that can be opened, the logs written by the plug-in. The two share no state
 * here; each has its own start button and its own outcome.
 */
import { Button } from '#lib/ui/button.js';
import { Disclosure } from '#lib/ui/disclosure.js';
import { OutcomeNotice } from '../outcome-notice.js';
import { CursorChats } from './cursor-chats.js';
import { cursorImports, describeCursorImport, importCursorLogs } from './cursor-imports.js';

/** What was said to models in the Cursor editor. */
export function CursorImport() {
  return (
    <div className="flex flex-col gap-6">
      <CursorChats />
      <Disclosure title="Logs of Kestrelbay’s plug-in">
        <CursorLogs />
      </Disclosure>
    </div>
  );
}

/** The same, as a plug-in there has logged it. */
function CursorLogs() {
  // There may be no work yet. The notice waits until the work has ended, and the button stays
  // disabled while it runs, so a second import cannot be started from here meanwhile.
  const work = cursorImports.useWork();
  return (
    <div className="flex flex-col items-start gap-4">
      {work && !work.isRunning && (
        <div className="w-full">
          <OutcomeNotice outcome={describeCursorImport(work)} />
        </div>
      )}
      <p className="text-ink-soft text-sm">
        With Kestrelbay’s plug-in, the Cursor editor logs what you and its models say in each workspace. The
        logs stay on this computer. Each import reads what has been added since the last one.
      </p>
      <Button disabled={work?.isRunning} onClick={importCursorLogs}>
        Import logs
      </Button>
    </div>
  );
}

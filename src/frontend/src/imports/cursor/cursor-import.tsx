import { Button } from '../../lib/ui/button.js';
import { OutcomeNotice } from '../outcome-notice.js';
import { cursorImports, describeCursorImport, importCursorLogs } from './cursor-imports.js';

/** What was said to models in the Cursor editor, as a plug-in there has logged it. */
export function CursorImport() {
  const work = cursorImports.useWork();
  return (
    <div className="flex flex-col items-start gap-4 py-2">
      {work && !work.isRunning && (
        <div className="w-full">
          <OutcomeNotice outcome={describeCursorImport(work)} />
        </div>
      )}
      <p className="text-ink-soft text-sm">
        With Kestrelbay’s plug-in, the Cursor editor logs what you and its models say in each workspace. The
        logs stay on this computer. Each import reads what has been added since the last one.
      </p>
      <Button look="primary" disabled={work?.isRunning} onClick={importCursorLogs}>
        Import from Cursor
      </Button>
    </div>
  );
}

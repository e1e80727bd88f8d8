/*
 * Draws the state of the shared `conversions` work list: progress while it runs, afterwards the
 * failures until they are dismissed, and otherwise nothing. It takes no props, so whichever screen
 * part starts the work, it is reported here.
 */
import { JobProgress } from '#lib/ui/job-progress.js';
import { Notice } from '#lib/ui/notice.js';
import { conversions } from './conversions.js';

/** How far the conversion is, and which conversations it could not take. */
export function ConversionReport() {
  const work = conversions.useWork();
  if (!work) return null;
  const { isRunning, isStopping, current, total, results, failures } = work;
  // Failures count as done, or the bar would never fill. Of 8 chats, 5 converted and 1 failed make
  // 6 done, which is 75 percent.
  const done = results.length + failures.length;
  if (isRunning) {
    return (
      <div className="px-6 pt-4">
        <JobProgress
          title={
            total === 1 ? 'Preparing your chat' : `Adding ${total.toLocaleString()} chats to your projects`
          }
          detail={current}
          percent={total === 1 ? undefined : Math.round((done / total) * 100)}
          onStop={total === 1 ? undefined : conversions.stop}
          isStopping={isStopping}
        />
      </div>
    );
  }
  // The work has ended here. Success needs no notice, as `convertConversations` opens the chat or
  // shows a toast.
  if (failures.length === 0) return null;
  return (
    <div className="px-6 pt-4">
      <Notice tone="bad" onDismiss={conversions.forget}>
        <p>
          {failures.length === 1
            ? 'One chat could not be opened. It is still in your memory.'
            : `${failures.length} chats could not be added. They are still in your memory.`}
        </p>
        <ul className="mt-1 max-h-32 list-disc overflow-y-auto pl-5">
          {failures.map(({ name, reason }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: many conversations have the same title
            <li key={index}>
              {name}: {reason}
            </li>
          ))}
        </ul>
      </Notice>
    </div>
  );
}

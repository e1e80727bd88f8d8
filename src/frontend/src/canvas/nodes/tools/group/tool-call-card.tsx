/*
 * Draws one call of a group as a card, with its status and name on a button and the details below
 * while it is open. The card holds no state: the open flag and the view come in as props, and
 * presses go back through onToggle and onChangeView. In the formatted view arguments and result
 * stand together, in the raw view one of them at a time.
 */
import { ChevronRight, CircleAlert, CircleCheck, CircleQuestionMark, Loader } from 'lucide-react';
import { classNames } from '#lib/ui/class-names.js';
import { toText } from '../../../graph/to-text.js';
import { PlainValue } from '../../kit/plain-value.js';
import { ToolResult } from '../result/render-tool-result.js';
import type { ToolCall } from '../tool-call-data.js';
import { ViewSwitch } from '../view-switch.js';
import { readToolArgs } from '../write-tools.js';

/**
 * Both choices travel as one value, and a change to one passes the other along. A user who goes
 * from raw to formatted and back therefore finds the same tab.
 */
export type CardView = { format: 'formatted' | 'raw'; tab: 'args' | 'result' };

type ToolCallCardProps = {
  call: ToolCall;
  isOpen: boolean;
  onToggle: () => void;
  view: CardView;
  /**
   * The new view replaces the old one, so it must carry both the format and the tab.
   */
  onChangeView: (view: CardView) => void;
};

/** One call of a group. */
export function ToolCallCard({ call, isOpen, onToggle, view, onChangeView }: ToolCallCardProps) {
  return (
    <article className={classNames('rounded-md border border-line', isOpen ? 'bg-raised' : 'bg-ground/50')}>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={onToggle}
        className="flex w-full items-center gap-2 rounded-md px-2.5 py-1.5 text-left text-xs hover:bg-raised"
      >
        <StatusIcon status={call.status} />
        <span className="min-w-0 flex-1 truncate font-mono text-ink">{call.toolName}</span>
        <ChevronRight
          aria-hidden
          className={classNames('size-3.5 text-ink-faint transition-transform', isOpen && 'rotate-90')}
        />
      </button>
      {isOpen && <CallDetails call={call} view={view} onChangeView={onChangeView} />}
    </article>
  );
}

/**
 * A call without a status is drawn as pending, in line with how the group counts it.
 */
function StatusIcon({ status = 'pending' }: { status?: string }) {
  if (status === 'success') {
    return <CircleCheck role="img" aria-label="Succeeded" className="size-4 shrink-0 text-good" />;
  }
  if (status === 'error') {
    return <CircleAlert role="img" aria-label="Failed" className="size-4 shrink-0 text-bad" />;
  }
  // A status beyond the known three gets a question mark, and its own word becomes the label, so a
  // screen reader still says what was stored.
  const Icon = status === 'pending' ? Loader : CircleQuestionMark;
  return <Icon role="img" aria-label={status} className="size-4 shrink-0 text-ink-faint" />;
}

/**
 * Both switches stand in the block of the result. Until there is one, a card in the formatted view
 * shows just its arguments. The error has a block of its own and does not wait for a result.
 */
function CallDetails({
  call: { toolArgs, toolResult, status, errorDetails },
  view: { format, tab },
  onChangeView,
}: Pick<ToolCallCardProps, 'call' | 'view' | 'onChangeView'>) {
  // The formatted view and the check for arguments use this reading, while the raw view prints
  // toolArgs as stored.
  const args = readToolArgs(toolArgs);
  const hasArgs = Object.keys(args).length > 0;
  // The wanted tab may be "args" when the call has none, and the result is then shown in its
  // place. This touches the display only: changing the format passes on the original tab, so the
  // user's choice is not lost.
  const shownTab = hasArgs ? tab : 'result';
  const isRaw = format === 'raw';
  return (
    <div className="flex flex-col gap-1.5 px-2.5 pb-2.5 text-xs">
      {hasArgs && !isRaw && (
        <>
          <h5 className="text-ink-faint">Arguments:</h5>
          <PlainValue value={args} />
        </>
      )}
      {Boolean(toolResult) && (
        <>
          <div className="flex items-center justify-between">
            {isRaw ? (
              <ViewSwitch
                label="Value"
                views={['args', 'result']}
                current={shownTab}
                missing={{ args: !hasArgs && 'No arguments for this tool' }}
                onChange={(tab) => onChangeView({ format, tab })}
              />
            ) : (
              <h5 className="text-ink-faint">Result:</h5>
            )}
            <ViewSwitch
              label="View"
              views={['formatted', 'raw']}
              current={format}
              onChange={(format) => onChangeView({ format, tab })}
            />
          </div>
          {isRaw ? (
            <PlainValue value={shownTab === 'args' ? toolArgs : toolResult} />
          ) : (
            <div className="nowheel max-h-50 overflow-y-auto rounded-md bg-ground p-2">
              <ToolResult result={toolResult} />
            </div>
          )}
        </>
      )}
      {status === 'error' && Boolean(errorDetails) && (
        <p className="whitespace-pre-wrap break-words rounded-md bg-bad/15 p-2 text-bad">
          <strong>Error:</strong> {toText(errorDetails)}
        </p>
      )}
    </div>
  );
}

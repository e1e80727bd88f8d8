import { ChevronRight, Wrench } from 'lucide-react';
import { useState } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import type { OverlayToolCall } from '#shared/lumora/lumora-chat.js';
import { ToolCallDetail } from './tool-call-detail.js';

const STATUSES = [
  { status: 'success', label: 'ok', look: 'text-good' },
  { status: 'error', label: 'failed', look: 'text-bad' },
  { status: 'pending', label: 'running…', look: 'text-sun' },
] as const;

/** The tools of a reply of which nobody noted where in its text they were called. */
export function ChatToolCallGroup({ toolCalls }: { toolCalls: OverlayToolCall[] }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="flex w-full items-center gap-1.5 rounded-sm py-0.5 text-left text-ink-soft text-xs hover:text-ink [&_svg]:size-3.5"
      >
        <ChevronRight aria-hidden className={classNames('transition-transform', isOpen && 'rotate-90')} />
        <Wrench aria-hidden />
        <span>
          {toolCalls.length} {toolCalls.length === 1 ? 'tool' : 'tools'}
        </span>
        {STATUSES.map(({ status, label, look }) => {
          const count = toolCalls.filter((call) => call.status === status).length;
          return (
            count > 0 && (
              <span key={status} className={look}>
                {count} {label}
              </span>
            )
          );
        })}
      </button>
      {isOpen && (
        <div className="flex flex-col gap-1.5 pt-1">
          {toolCalls.map((call) => (
            <ToolCallDetail key={call.id} call={call} />
          ))}
        </div>
      )}
    </div>
  );
}

/*
 * Shows the model's thinking under a button, held open while it is live and afterwards open only
 * if the user wants it.
 */
import { Brain, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { classNames } from '#lib/ui/class-names.js';

/** What the model thought before it spoke. It can be followed while it comes, and then folds away. */
export function ThinkingBlock({ text, isLive }: { text: string; isLive: boolean }) {
  // A click during the live phase changes nothing on the screen, because `isLive` holds the block
  // open. It still counts: after one click the block stays open when the thinking ends.
  const [isWanted, setIsWanted] = useState(false);
  const isOpen = isLive || isWanted;
  return (
    <div className="text-ink-faint text-sm">
      <button
        type="button"
        aria-expanded={isOpen}
        title={isOpen ? 'Collapse thought process' : 'Expand thought process'}
        onClick={() => setIsWanted(!isWanted)}
        className="flex w-full items-center gap-1.5 rounded-sm py-0.5 text-left text-xs hover:text-ink [&_svg]:size-3.5"
      >
        <ChevronRight aria-hidden className={classNames('transition-transform', isOpen && 'rotate-90')} />
        <Brain aria-hidden />
        {isLive ? 'Thinking…' : 'Thought process'}
      </button>
      {isOpen && <p className="select-text whitespace-pre-wrap break-words pt-1 pl-5 italic">{text}</p>}
    </div>
  );
}

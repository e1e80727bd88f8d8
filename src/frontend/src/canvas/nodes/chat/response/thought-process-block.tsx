/*
 * Draws a foldable section whose header button flips one piece of local state, and that state
 * picks the chevron, the button's title and whether the content is there at all. While folded,
 * `MarkdownLite` is not rendered, so a long text costs nothing until somebody opens it.
 */
import { ChevronDown, ChevronRight, type LucideIcon } from 'lucide-react';
import { useState } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { FoldButton } from '../../kit/fold-button.js';

type ThoughtProcessBlockProps = { icon: LucideIcon; content: string };

/** What the model thought before it answered, folded away. */
export function ThoughtProcessBlock({ icon: Icon, content }: ThoughtProcessBlockProps) {
  // Kept in the component and not in the node's data, so a block that is mounted anew starts
  // folded.
  const [isOpen, setIsOpen] = useState(false);
  const Chevron = isOpen ? ChevronDown : ChevronRight;
  return (
    <section className="mb-2 rounded-md border border-line text-ink-faint text-xs">
      <FoldButton
        isOpen={isOpen}
        onToggle={() => setIsOpen(!isOpen)}
        title={isOpen ? 'Collapse thought process' : 'Expand thought process'}
        className="flex items-center gap-2 rounded-md px-2 py-1.5 hover:bg-raised hover:text-ink-soft"
      >
        <Chevron aria-hidden className="size-3.5" />
        <Icon aria-hidden className="size-3.5 text-(--node-hue)" />
        Thought process
      </FoldButton>
      {isOpen && (
        <div className="border-line border-t px-3 py-2 italic">
          <MarkdownLite text={content} />
        </div>
      )}
    </section>
  );
}

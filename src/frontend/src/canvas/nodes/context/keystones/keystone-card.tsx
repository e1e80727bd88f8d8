/*
 * Shows one keystone as a button that unfolds it, while the caller keeps which card is open.
 */
import { shortenText } from '#shared/texts/cut-text.js';
import { FoldButton } from '../../kit/fold-button.js';

/**
 * In characters; a content of exactly this length is still shown whole, without the dots.
 */
const SHOWN_LENGTH = 160;

type KeystoneCardProps = { content: string; isOpen: boolean; onToggle: () => void };

export function KeystoneCard({ content, isOpen, onToggle }: KeystoneCardProps) {
  return (
    <FoldButton
      isOpen={isOpen}
      onToggle={onToggle}
      className="rounded-md border border-line-strong px-2.5 py-1.5 hover:border-(--node-hue)"
    >
      <span className="block text-ink-faint text-xs">Keystone</span>
      <span className="block whitespace-pre-wrap break-words">
        {isOpen ? content : shortenText(content, SHOWN_LENGTH, '...')}
      </span>
    </FoldButton>
  );
}

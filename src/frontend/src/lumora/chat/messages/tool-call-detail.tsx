/*
 * Draws one tool call as a row with its status and name, and a switch each for arguments and
 * result. `ToolCallDetail` holds one boolean per switch, so both panes can be open at once. A pane
 * shows text and holds a copy button, which is given its text separately: that is how a shortened
 * result is still copied whole.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { CopyButton } from '#lib/ui/copy-button.js';
import type { OverlayToolCall } from '#shared/lumora/lumora-chat.js';
import { cutText } from '#shared/texts/cut-text.js';

const STATUS_MARKS = {
  success: { mark: '✓', look: 'text-good' },
  error: { mark: '✕', look: 'text-bad' },
  pending: { mark: '…', look: 'text-sun' },
};

/**
 * Counted in the units of `length`, and applied only to the result; arguments are shown in full.
 */
const LONGEST_SHOWN = 300;

/** One tool that the assistant has called, with what she asked of it and what came back. */
export function ToolCallDetail({ call: { name, args, status, result } }: { call: OverlayToolCall }) {
  const [areArgsShown, setAreArgsShown] = useState(false);
  const [isResultShown, setIsResultShown] = useState(false);
  // Missing arguments become `{}`, since `JSON.stringify(undefined)` gives no string at all. The
  // pane and the copy button share this text.
  const argsText = JSON.stringify(args ?? {}, null, 2);
  // A status that the table does not know is drawn like a success.
  const { mark, look } = STATUS_MARKS[status] ?? STATUS_MARKS.success;
  // The args switch needs at least one key and the result switch a text that is not empty, so
  // neither opens an empty pane.
  return (
    <div className="rounded-md border border-line bg-ground px-2 py-1 text-xs">
      <div className="flex flex-wrap items-center gap-x-1.5">
        <span className={look}>{mark}</span>
        <span className="mr-auto break-all py-1 font-mono text-ink-soft">{name}</span>
        {Object.keys(args ?? {}).length > 0 && (
          <Toggle subject="args" isOpen={areArgsShown} onToggle={setAreArgsShown} />
        )}
        {result && <Toggle subject="result" isOpen={isResultShown} onToggle={setIsResultShown} />}
      </div>
      {areArgsShown && (
        <Pane height="max-h-[100px]" text={argsText}>
          <CopyAll subject="args" what="args JSON" text={argsText} />
        </Pane>
      )}
      {isResultShown && (
        <Pane height="max-h-[120px]" text={shorten(result)}>
          <CopyAll subject="result" what="result text" text={result} />
        </Pane>
      )}
    </div>
  );
}

type ToggleProps = { subject: string; isOpen: boolean; onToggle: (isOpen: boolean) => void };

/**
 * Keeps no state: it hands the opposite of `isOpen` to the setter of the caller.
 */
function Toggle({ subject, isOpen, onToggle }: ToggleProps) {
  return (
    <Button
      look="quiet"
      size="small"
      className="h-6! px-1.5!"
      aria-expanded={isOpen}
      onClick={() => onToggle(!isOpen)}
    >
      {isOpen ? 'hide' : 'show'} {subject}
    </Button>
  );
}

/**
 * `height` has to be a complete class name written out in the source, because Tailwind finds
 * classes by reading the text of the files. The children stand outside the `pre`, so the copy
 * button stays in place while the text scrolls.
 */
function Pane({ height, text, children }: { height: string; text: string; children: ReactNode }) {
  return (
    <div className="border-line border-t py-1.5">
      <pre
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard can scroll only what it can reach
        tabIndex={0}
        className={classNames(
          'mb-1.5 select-text overflow-y-auto whitespace-pre-wrap break-words font-mono text-ink-soft',
          height,
        )}
      >
        {text}
      </pre>
      {children}
    </div>
  );
}

/** Copies also what the pane leaves out. */
function CopyAll({ subject, what, text }: { subject: string; what: string; text: string }) {
  // `what` is for the hint on hover, `subject` for the button and the note on failure.
  return (
    <span title={`Copy full ${what} to clipboard`}>
      <CopyButton
        text={text}
        label={`copy ${subject}`}
        copiedLabel="copied!"
        copiedForMs={1500}
        failureNote={`[ToolCallDetail] copy ${subject} failed:`}
      />
    </span>
  );
}

function shorten(text: string): string {
  // 300 characters stay whole. With 301 the text is cut with a limit of 297 and gets an ellipsis,
  // so the mark does not push it over the limit.
  return text.length > LONGEST_SHOWN ? `${cutText(text, LONGEST_SHOWN - 3)}…` : text;
}

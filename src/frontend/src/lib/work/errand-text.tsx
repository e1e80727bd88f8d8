import type { ReactNode } from 'react';
import { TypewriterText } from '../markdown/typewriter-text.js';
import { useTypewriterEnabled } from '../markdown/use-typewriter-enabled.js';
import { useErrandWords } from './use-errand-words.js';

/** The text that a model is writing for an errand, and until its first word what else there is to see. */
export function ErrandText({ errand, children }: { errand: string; children?: ReactNode }) {
  const words = useErrandWords(errand);
  const enabled = useTypewriterEnabled();
  if (!words.trim()) return children;
  return (
    // Read out piece by piece, it could not be followed.
    <div aria-live="off">
      <TypewriterText text={words} enabled={enabled} />
    </div>
  );
}

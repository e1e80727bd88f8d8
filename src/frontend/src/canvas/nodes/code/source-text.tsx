import { lazy, Suspense } from 'react';

const HighlightedSource = lazy(async () => ({
  default: (await import('./highlighted-source.js')).HighlightedSource,
}));

/** Colouring takes its time, and nobody reads this much of a file in a node. */
const LONGEST_HIGHLIGHTED = 100_000;

/** Code, coloured as soon as the colours are there. */
export function SourceText({ text, language }: { text: string; language: string }) {
  if (text.length > LONGEST_HIGHLIGHTED) return text;
  return (
    <Suspense fallback={text}>
      <HighlightedSource text={text} language={language} />
    </Suspense>
  );
}

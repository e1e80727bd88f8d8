let segmenter: Intl.Segmenter | undefined;

/** Words in any script, with what stands between them. */
export function segmentWords(text: string): Intl.Segments {
  // Making it takes twenty milliseconds, which no start needs to wait for.
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'word' });
  return segmenter.segment(text);
}

const LABELS = ['Draft synthesis:', 'Self-critique:', 'Refined synthesis:'];

type SynthesisPasses = { header: string; passes: { title: string; text: string }[] };

/** The steps of a synthesis that was written in several, in the order of the text. */
export function splitSynthesisPasses(content: string): SynthesisPasses {
  const found = LABELS.map((label) => ({ label, start: content.indexOf(label) }))
    .filter(({ start }) => start >= 0)
    .sort((one, other) => one.start - other.start);
  return {
    header: content.slice(0, found[0]?.start).trim(),
    passes: found.map(({ label, start }, index) => ({
      title: label.slice(0, -1),
      text: content.slice(start + label.length, found[index + 1]?.start).trim(),
    })),
  };
}

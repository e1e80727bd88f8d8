const TITLES = ['Draft synthesis', 'Self-critique', 'Refined synthesis'];

type SynthesisPasses = { header: string; passes: { title: string; text: string }[] };

/** The steps of a synthesis that was written in several, in the order of the text. */
export function splitSynthesisPasses(content: string): SynthesisPasses {
  const found = TITLES.flatMap((title) => {
    // Models like to write such a label bold or as a heading.
    const label = new RegExp(`(#{1,6} +)?(\\*\\*)?${title}(\\*\\*)?:(\\*\\*)?`).exec(content);
    return label ? [{ title, start: label.index, end: label.index + label[0].length }] : [];
  }).sort((one, other) => one.start - other.start);
  return {
    header: content.slice(0, found[0]?.start).trim(),
    passes: found.map(({ title, end }, index) => ({
      title,
      text: content.slice(end, found[index + 1]?.start).trim(),
    })),
  };
}

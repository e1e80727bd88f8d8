/*
 * Lets the user choose a bio's kind and perspective and shows how long the draft is against its
 * target. Choices go straight into the document through `edit`, and the count follows from the
 * draft in the same store.
 */
import { Choice } from '#lib/ui/choice.js';
import { PRESET_WORDS } from '#shared/profile/bios.js';
import { countWords } from '#shared/texts/count-words.js';
import type { BioDocument } from './bio-document.js';
import { BIO_PRESETS, PERSPECTIVES } from './bio-options.js';

/**
 * Built once, as the presets are constant. The hint becomes the title of the choice.
 */
const KINDS = BIO_PRESETS.map(({ value, label, hint }) => ({ value, label, title: hint }));

/** What the bio is for, and who speaks in it. */
export function BioKind({ document }: { document: BioDocument }) {
  const { edit, state } = document.text;
  const { preset, perspective, targetWords, draft } = state(({ item }) => item);
  // A length the user has set wins over that of the kind. With null, changing the kind changes the
  // target too.
  const target = targetWords ?? PRESET_WORDS[preset];
  return (
    <div className="mx-auto flex w-full max-w-[46rem] flex-wrap gap-x-6 gap-y-2 px-8 pt-5 pb-2">
      <Choice
        label="Kind"
        isLabelHidden
        options={KINDS}
        value={preset}
        onChange={(chosen) => edit({ preset: chosen })}
      />
      <Choice
        label="Told in the"
        isLabelHidden
        options={PERSPECTIVES}
        value={perspective}
        onChange={(chosen) => edit({ perspective: chosen })}
      />
      <div className="flex basis-full flex-wrap justify-between gap-x-6 text-ink-faint text-xs">
        <p>{BIO_PRESETS.find(({ value }) => value === preset)?.hint}</p>
        <p className="tabular-nums" title={`The generator aims at ${target} words.`}>
          {countWords(draft)} / {target} words
        </p>
      </div>
    </div>
  );
}

/*
 * Shows what the generator is told beside the draft: length, sources and the user's own wishes,
 * with the revision history above them. The values are read from the document's text store and go
 * back through `edit`, to be saved like other changes to the bio.
 */
import { Captioned } from '#lib/ui/captioned.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { TextArea } from '#lib/ui/field.js';
import { NumberField } from '#lib/ui/number-field.js';
import { PRESET_WORDS, TARGET_WORDS_MAX, TARGET_WORDS_MIN } from '#shared/profile/bios.js';
import type { BioDocument } from './bio-document.js';
import { BioHistory } from './bio-history.js';
import { BIO_CONTEXT_SOURCES } from './bio-options.js';

/** What the generator works from. */
export function BioSettings({ document }: { document: BioDocument }) {
  // `edit` is taken off its object and called bare, so it must not rely on `this`.
  const { edit, state } = document.text;
  const { preset, targetWords, sources, directive } = state(({ item }) => item);
  // A switch sends the whole `sources` object with one key changed; without the spread the other
  // switches would be lost. Saving cuts it down again to what differs. An emptied length becomes
  // null, which means the length of the kind and is also what the placeholder shows.
  return (
    <aside
      aria-label="Settings of the bio"
      className="flex h-full flex-col gap-6 overflow-y-auto bg-panel p-4"
    >
      <BioHistory document={document} />
      <NumberField
        label="Length in words"
        placeholder={String(PRESET_WORDS[preset])}
        hint="Empty for the length of its kind."
        range={{ min: TARGET_WORDS_MIN, max: TARGET_WORDS_MAX, isZeroNone: true }}
        value={targetWords}
        whenEmpty={null}
        onCommit={(words) => edit({ targetWords: words })}
      />
      <Captioned title="What it may draw on">
        <div className="flex flex-col gap-3">
          {BIO_CONTEXT_SOURCES.map(({ key, label, hint }) => (
            <Checkbox
              key={key}
              label={label}
              hint={hint}
              isChecked={Boolean(sources?.[key])}
              onChange={(isOn) => edit({ sources: { ...sources, [key]: isOn } })}
            />
          ))}
        </div>
      </Captioned>
      <TextArea
        label="What matters to you"
        rows={4}
        placeholder="Mention the choir, leave out the family"
        value={directive}
        onChange={({ target }) => edit({ directive: target.value })}
      />
    </aside>
  );
}

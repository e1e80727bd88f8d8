/*
 * Edits the example tweets as a list of text areas inside EntryList. It keeps no state of its own:
 * a change goes up through onChange as a list of strings, and the fields show whatever samples
 * come back.
 */
import { EntryList } from '#lib/ui/entry-list.js';
import { TextArea } from '#lib/ui/field.js';

const MOST_SAMPLES = 10;

/**
 * The samples are readonly, so they must be replaced by a new array and not changed in place.
 */
type VoiceSamplesProps = { samples: readonly string[]; onChange: (samples: string[]) => void };

/** Tweets to imitate, which may have line breaks. */
export function VoiceSamples({ samples, onChange }: VoiceSamplesProps) {
  // The hidden label carries the number, which lets a screen reader tell the fields apart.
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">Examples to imitate</legend>
      <EntryList
        noun="example"
        addLabel="Add an example"
        entries={samples}
        onChange={onChange}
        blank=""
        nameOf={(sample) => sample}
        max={MOST_SAMPLES}
      >
        {(sample, change, number) => (
          <TextArea
            className="flex-1"
            label={`Example ${number}`}
            isLabelHidden
            rows={2}
            value={sample}
            onChange={({ target }) => change(target.value)}
          />
        )}
      </EntryList>
    </fieldset>
  );
}

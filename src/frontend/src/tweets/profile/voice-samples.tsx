import { Plus, X } from 'lucide-react';
import { Button, IconButton } from '#lib/ui/button.js';
import { TextArea } from '#lib/ui/field.js';

const MOST_SAMPLES = 10;

type VoiceSamplesProps = { samples: readonly string[]; onChange: (samples: string[]) => void };

/** Tweets to imitate, which may have line breaks. */
export function VoiceSamples({ samples, onChange }: VoiceSamplesProps) {
  return (
    <fieldset className="flex flex-col gap-2">
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">Examples to imitate</legend>
      {samples.map((sample, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they have no other identity while they are typed
        <div key={index} className="flex items-start gap-1">
          <TextArea
            className="flex-1"
            label={`Example ${index + 1}`}
            isLabelHidden
            rows={2}
            value={sample}
            onChange={({ target }) => onChange(samples.with(index, target.value))}
          />
          <IconButton
            label={`Remove example ${index + 1}`}
            onClick={() => onChange(samples.toSpliced(index, 1))}
          >
            <X />
          </IconButton>
        </div>
      ))}
      {samples.length < MOST_SAMPLES && (
        <Button size="small" className="self-start" onClick={() => onChange([...samples, ''])}>
          <Plus /> Add an example
        </Button>
      )}
    </fieldset>
  );
}

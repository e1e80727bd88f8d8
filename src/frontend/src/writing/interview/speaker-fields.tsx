/*
 * Draws two controlled text fields for a speaker's name and role, and keeps no state of its own.
 * An edit in either field hands the caller a whole new speaker, copied from the prop with one
 * field replaced. The typing therefore shows only once the caller has stored that speaker and
 * passed it back.
 */
import { TextField } from '#lib/ui/field.js';
import type { Speaker } from './questions.js';

type SpeakerFieldsProps = {
  title?: string;
  hint?: string;
  speaker: Speaker;
  placeholders: Speaker;
  onChange: (speaker: Speaker) => void;
};

/** Who is quoted. */
export function SpeakerFields({ title, hint, speaker, placeholders, onChange }: SpeakerFieldsProps) {
  return (
    <fieldset className="flex flex-col gap-2">
      {title && <legend className="mb-1.5 font-medium text-ink-soft text-sm">{title}</legend>}
      <div className="grid grid-cols-2 gap-4">
        <TextField
          label="Name"
          maxLength={200}
          placeholder={placeholders.name}
          value={speaker.name}
          onChange={({ target }) => onChange({ ...speaker, name: target.value })}
        />
        <TextField
          label="Role / Title"
          maxLength={200}
          placeholder={placeholders.role}
          value={speaker.role}
          onChange={({ target }) => onChange({ ...speaker, role: target.value })}
        />
      </div>
      {hint && <p className="text-ink-faint text-xs">{hint}</p>}
    </fieldset>
  );
}

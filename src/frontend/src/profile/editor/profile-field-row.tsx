import { Sparkles } from 'lucide-react';
import { Button } from '../../lib/ui/button.js';
import { TextArea, TextField } from '../../lib/ui/field.js';
import { StopButton } from '../../lib/ui/stop-button.js';
import type { ProfileSources } from '../generate/analysis-sources.js';
import { nameField, type ProfileField } from './profile-editor-fields.js';
import { ProfileListEditor } from './profile-list-editor.js';
import { useFieldSuggestion } from './use-field-suggestion.js';
import type { FieldValue, ProfileEditor } from './use-profile-editor.js';

const DEFAULT_LIST_MAX = 10;

type ProfileFieldRowProps = { field: ProfileField; editor: ProfileEditor; sources: ProfileSources };

export function ProfileFieldRow({ field, editor, sources }: ProfileFieldRowProps) {
  const { suggestion, suggest } = useFieldSuggestion(field, editor, sources);
  const value = editor.readField(field);
  const change = (next: FieldValue) => editor.changeField(field, next);
  const label = nameField(field.path);
  const input = {
    label,
    isLabelHidden: true,
    maxLength: field.maxLength,
    value: typeof value === 'string' ? value : '',
  };
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-4">
        <p className="font-medium text-sm">
          {label}
          {field.hint && <span className="font-normal text-ink-faint"> — {field.hint}</span>}
        </p>
        <span className="flex items-center gap-1">
          <StopButton errand={suggestion} label={`Stop the suggestion for ${label}`} />
          <Button
            size="small"
            look="quiet"
            isBusy={suggestion.isRunning}
            aria-label={`AI Suggest: ${label}`}
            title="Suggest a value for this field using AI + your selected data sources"
            onClick={suggest}
          >
            {suggestion.isRunning ? (
              'Suggesting…'
            ) : (
              <>
                <Sparkles /> AI Suggest
              </>
            )}
          </Button>
        </span>
      </div>
      {field.type === 'text' && <TextField {...input} onChange={(event) => change(event.target.value)} />}
      {field.type === 'textarea' && (
        <TextArea {...input} rows={3} onChange={(event) => change(event.target.value)} />
      )}
      {field.type === 'list' && (
        <ProfileListEditor
          label={label}
          value={Array.isArray(value) ? value : []}
          onChange={change}
          entry={editor.entryOf(field)}
          max={field.listMax ?? DEFAULT_LIST_MAX}
        />
      )}
    </div>
  );
}

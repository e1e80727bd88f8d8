import { Sparkles } from 'lucide-react';
import { Button } from '../../lib/ui/button.js';
import { TextArea, TextField } from '../../lib/ui/field.js';
import { StopButton } from '../../lib/ui/stop-button.js';
import type { ProfileField } from './profile-editor-fields.js';
import { ProfileListEditor } from './profile-list-editor.js';
import { type SuggestionSources, useFieldSuggestion } from './use-field-suggestion.js';
import type { FieldValue } from './use-profile-editor.js';

const DEFAULT_LIST_MAX = 10;

type ProfileFieldRowProps = {
  field: ProfileField;
  value: FieldValue;
  onChange: (value: FieldValue) => void;
  suggestionSources: SuggestionSources;
};

export function ProfileFieldRow({ field, value, onChange, suggestionSources }: ProfileFieldRowProps) {
  const { suggestion, suggest } = useFieldSuggestion(field, suggestionSources);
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
      {field.type === 'text' && <TextField {...input} onChange={(event) => onChange(event.target.value)} />}
      {field.type === 'textarea' && (
        <TextArea {...input} rows={3} onChange={(event) => onChange(event.target.value)} />
      )}
      {field.type === 'list' && (
        <ProfileListEditor
          label={label}
          value={Array.isArray(value) ? value : []}
          onChange={onChange}
          max={field.listMax ?? DEFAULT_LIST_MAX}
        />
      )}
    </div>
  );
}

/** "core_profile.primary_focus" → "Primary focus" */
function nameField(path: string): string {
  const name = path.split('.').at(-1)!.replaceAll('_', ' ');
  return name.charAt(0).toUpperCase() + name.slice(1);
}

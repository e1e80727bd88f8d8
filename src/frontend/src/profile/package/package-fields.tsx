import { ChoiceCards } from '../../lib/ui/choice-cards.js';
import { TextField } from '../../lib/ui/field.js';
import { ExportOptionRow } from '../export-option-row.js';
import { EXPORT_FORMATS, hasRedaction, type PackageOptions, REDACTIONS } from './package-options.js';

type PackageFieldsProps = { options: PackageOptions; onChange: (changes: Partial<PackageOptions>) => void };

export function PackageFields({ options, onChange }: PackageFieldsProps) {
  const { format, includeKeystones, redact, preserveTerms } = options;
  const isScrubbed = hasRedaction(options);
  return (
    <>
      <fieldset className="flex flex-col gap-2">
        <legend className="mb-1.5 font-medium text-ink-soft text-sm">Content</legend>
        <ExportOptionRow
          label="Distilled profile"
          help="Core profile + structured fields. Always included."
          isChecked
          isFixed
        />
        <ExportOptionRow
          label="Approved keystones"
          help={
            'Include your curated claims verbatim as a top-level "keystones" array — other AI platforms won\'t have your keystone injection pipeline, so this is where they get the ground truth.'
          }
          isChecked={includeKeystones}
          onChange={(isChecked) => onChange({ includeKeystones: isChecked })}
        />
      </fieldset>
      <ChoiceCards
        label="Format"
        options={EXPORT_FORMATS.map(({ id, label, description }) => ({
          value: id,
          label,
          detail: description,
        }))}
        value={format}
        onChange={(chosen) => onChange({ format: chosen })}
      />
      <fieldset className="flex flex-col gap-2">
        <legend className="mb-1.5 font-medium text-ink-soft text-sm">
          Privacy Layer
          {isScrubbed && (
            <span className="font-normal text-ink-faint">
              {' '}
              (an extra LLM pass will scrub selected categories)
            </span>
          )}
        </legend>
        <div className="grid grid-cols-2 gap-2">
          {REDACTIONS.map(({ flag, label, help }) => (
            <ExportOptionRow
              key={flag}
              label={label}
              help={help}
              isChecked={redact[flag]}
              onChange={(isChecked) => onChange({ redact: { ...redact, [flag]: isChecked } })}
            />
          ))}
        </div>
        {isScrubbed && (
          <TextField
            className="mt-2"
            label="Preserve terms (never redact these)"
            placeholder="Kestrelbay, Wayfold Protocol"
            value={preserveTerms}
            onChange={(event) => onChange({ preserveTerms: event.target.value })}
            hint={
              <>
                Comma-separated. Useful for your own public project names, public job titles, or any term you
                want kept in the bundle even if it would otherwise match a redaction category. Example:{' '}
                <code>Kestrelbay, Wayfold Protocol, Harbour Bakery</code>
              </>
            }
          />
        )}
      </fieldset>
    </>
  );
}

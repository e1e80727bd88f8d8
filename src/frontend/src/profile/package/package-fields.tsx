/*
 * Draws the options of the package: the categories to redact, the content that goes along and the
 * format. It keeps no state of its own; each control reports a partial change through onChange,
 * and the new options come back as props. The categories and formats are drawn from REDACTIONS and
 * EXPORT_FORMATS, so an entry added there appears here without further work. Part is the checkbox
 * for a choice whose help text is long.
 */
import { Checkbox } from '#lib/ui/checkbox.js';
import { Choice } from '#lib/ui/choice.js';
import { TextField } from '#lib/ui/field.js';
import { EXPORT_FORMATS, hasRedaction, type PackageOptions, REDACTIONS } from './package-options.js';
import { ReviewNotice } from './review-notice.js';

/**
 * Whoever takes a change merges it into the options one level deep. That is why a tick on
 * financial, with locations already ticked, sends the whole redact record: financial and locations
 * true, organizations and personal false.
 */
type PackageFieldsProps = { options: PackageOptions; onChange: (changes: Partial<PackageOptions>) => void };

const GROUP = 'flex flex-col gap-1';
const HEADING = 'mb-1.5 font-medium text-ink-soft text-sm';

/** What stays here, what goes along, and in which form. Privacy leads: it has to be settled before anything is copied. */
export function PackageFields({ options, onChange }: PackageFieldsProps) {
  const { format, includeKeystones, redact, preserveTerms } = options;
  // Decides over both the note in the legend and the field for preserved terms. With the last
  // category unticked the field goes away, but its text stays in the options and is back with the
  // next tick.
  const isScrubbed = hasRedaction(options);
  // The distilled profile has a checkbox that is ticked, disabled and given an empty handler: it
  // tells what goes along in any case and is no choice, so no option stands behind it.
  return (
    <div className="flex flex-col gap-4">
      <fieldset className={GROUP}>
        <legend className={HEADING}>
          Privacy Layer
          {isScrubbed && (
            <span className="font-normal text-ink-faint">
              {' '}
              (an extra LLM pass will scrub selected categories)
            </span>
          )}
        </legend>
        {REDACTIONS.map(({ flag, label, help }) => (
          <Part
            key={flag}
            label={label}
            help={help}
            isChecked={redact[flag]}
            onChange={(isChecked) => onChange({ redact: { ...redact, [flag]: isChecked } })}
          />
        ))}
        {isScrubbed && (
          <TextField
            className="mt-1"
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
      <fieldset className={GROUP}>
        <legend className={HEADING}>Content</legend>
        <Checkbox
          label="Distilled profile"
          hint="Core profile + structured fields. Always included."
          isChecked
          disabled
          onChange={() => {}}
        />
        <Part
          label="Approved keystones"
          help={
            'Include your curated claims verbatim as a top-level "keystones" array — other AI platforms won\'t have your keystone injection pipeline, so this is where they get the ground truth.'
          }
          isChecked={includeKeystones}
          onChange={(isChecked) => onChange({ includeKeystones: isChecked })}
        />
      </fieldset>
      <div>
        <h3 className={HEADING}>Format</h3>
        <Choice
          label="Format"
          isLabelHidden
          options={EXPORT_FORMATS.map(({ id, label, description }) => ({
            value: id,
            label,
            title: description,
          }))}
          value={format}
          onChange={(chosen) => onChange({ format: chosen })}
        />
        <p className="mt-1.5 text-ink-faint text-xs">
          {EXPORT_FORMATS.find(({ id }) => id === format)?.description}
        </p>
      </div>
      <ReviewNotice />
    </div>
  );
}

type PartProps = { label: string; help: string; isChecked: boolean; onChange: (isChecked: boolean) => void };

/** Explains itself once it is ticked, and before that to whoever points at it. */
function Part({ label, help, isChecked, onChange }: PartProps) {
  // The help stands in two places on purpose. The title shows it on hover; the hint is in the page
  // from the start and merely hidden from sight by sr-only until the box is ticked, so a screen
  // reader can read it before the choice is made.
  return (
    <Checkbox
      label={<span title={help}>{label}</span>}
      hint={<span className={isChecked ? undefined : 'sr-only'}>{help}</span>}
      isChecked={isChecked}
      onChange={onChange}
    />
  );
}

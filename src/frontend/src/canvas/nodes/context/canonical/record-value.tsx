/*
 * Draws a value of unknown shape: lists go to `ValueList`, records become labelled fields that
 * `RecordValue` draws by calling itself, and the rest is shown as text. Fields that `isEmptyValue`
 * finds empty are left out at each level of records.
 */
import { isRecord } from '#shared/values/unknown-values.js';
import { toText } from '../../../graph/to-text.js';
import { LongText } from './long-text.js';
import { ValueList } from './value-list.js';

/** Whether there is nothing to show of a value. */
export function isEmptyValue(value: unknown): boolean {
  // A list counts by its length alone, so [''] is not empty, while { a: '', b: [] } is. The values
  // 0 and false count as content.
  if (Array.isArray(value)) return value.length === 0;
  if (isRecord(value)) return Object.values(value).every(isEmptyValue);
  return value === undefined || value === null || value === '';
}

/** A field of the profile, whatever it holds. */
export function RecordValue({ value, isProse }: { value: unknown; isProse?: boolean }) {
  if (Array.isArray(value)) return <ValueList items={value} />;
  if (isRecord(value)) {
    return (
      <dl className="flex flex-col gap-1">
        {Object.entries(value)
          .filter(([, fieldValue]) => !isEmptyValue(fieldValue))
          .map(([field, fieldValue]) => (
            <div key={field}>
              <dt className="text-ink-faint text-xs">{field}:</dt>
              <dd>
                <RecordValue value={fieldValue} />
              </dd>
            </div>
          ))}
      </dl>
    );
  }
  const text = toText(value);
  // `isProse` is not handed down to the fields of a record, so it works only on a value that is
  // itself shown as text.
  if (isProse) return <LongText text={text} />;
  return (
    <p title={text} className="truncate">
      {text}
    </p>
  );
}

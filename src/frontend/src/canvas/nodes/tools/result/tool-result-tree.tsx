/*
 * Shows each field of a record on its own: plain values as a line of text, objects and arrays as a
 * fold that hints at its contents while closed.
 */
import { cutText } from '#shared/texts/cut-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { Fold } from '../../kit/fold.js';
import { PlainValue } from '../../kit/plain-value.js';

const LONGEST_VALUE = 100;

/** The fields of a result that has no shape of its own. */
export function ToolResultTree({ data }: { data: JsonRecord }) {
  return Object.entries(data).map(([key, value]) => {
    const name = <span className="font-mono text-good text-xs">{key}:</span>;
    // The type of null is "object" too, so it needs its own test; without it, previewValue would
    // throw on null.
    if (typeof value !== 'object' || value === null) {
      return (
        <p key={key} className="break-words pl-4.5">
          {name} {cutText(String(value), LONGEST_VALUE)}
        </p>
      );
    }
    return (
      <Fold
        key={key}
        title={(isOpen) => (
          <>
            {name} {!isOpen && <span className="text-ink-faint">{previewValue(value)}</span>}
          </>
        )}
      >
        <PlainValue value={value} className="max-h-75" />
      </Fold>
    );
  });
}

/**
 * [2, 3] gives "Array(2)", and an object with a name and a version gives "{2 keys}".
 */
function previewValue(value: object): string {
  return Array.isArray(value) ? `Array(${value.length})` : `{${Object.keys(value).length} keys}`;
}

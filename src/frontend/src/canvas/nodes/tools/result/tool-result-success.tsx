/*
 * Shows a successful result as a tinted panel with a row for each remaining field, its value
 * turned to text and cut.
 */
import { CircleCheck } from 'lucide-react';
import { cutText } from '#shared/texts/cut-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { toText } from '../../../graph/to-text.js';

const LONGEST_VALUE = 200;

export function ToolResultSuccess({ data }: { data: JsonRecord }) {
  // The heading already says "Success", so { success: true, size: 213 } leaves the one row "size:
  // 213".
  const fields = Object.entries(data).filter(([key]) => key !== 'success');
  return (
    <div className="rounded-md bg-good/10 px-2.5 py-2">
      <p className="flex items-center gap-1.5 font-semibold text-good">
        <CircleCheck aria-hidden className="size-4" />
        Success
      </p>
      {fields.map(([key, value]) => (
        <p key={key} className="mt-0.5 whitespace-pre-wrap break-words">
          <span className="font-mono text-good text-xs">{key}: </span>
          {cutText(toText(value), LONGEST_VALUE)}
        </p>
      ))}
    </div>
  );
}

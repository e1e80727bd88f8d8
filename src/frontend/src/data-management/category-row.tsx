/*
 * Draws one category of data as a row with a checkbox, its icon and how much it holds. Whether it
 * is selected is kept by the caller, which learns of a click through onToggle.
 */
import type { DataCategory } from '#shared/exports/data-management.js';
import { formatByteSize } from '#shared/texts/format-byte-size.js';
import { dataCategoryIcon } from './data-category-icons.js';
import { measureExport } from './measure-export.js';

type CategoryRowProps = { category: DataCategory; isSelected: boolean; onToggle: () => void };

export function CategoryRow({ category, isSelected, onToggle }: CategoryRowProps) {
  // Capitalised because JSX would take a lower-case name for an HTML element.
  const Icon = dataCategoryIcon(category.id);
  // The measure takes a list, so the single category is wrapped in one.
  const { fileCount, sizeBytes } = measureExport([category]);
  // The label encloses the whole row, so a click on the text or the size toggles it too.
  return (
    <li>
      <label className="flex cursor-pointer items-start gap-3 rounded-md px-2 py-2.5 hover:bg-raised">
        <input type="checkbox" checked={isSelected} onChange={onToggle} className="mt-0.5 size-4 shrink-0" />
        <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-ink-soft" />
        <span className="min-w-0 flex-1">
          <span className="block font-medium">{category.label}</span>
          <span className="block text-ink-faint text-sm">{category.description}</span>
        </span>
        <span className="shrink-0 text-right text-ink-soft text-sm tabular-nums">
          {fileCount.toLocaleString()} {fileCount === 1 ? 'file' : 'files'}
          <span className="block text-ink-faint">{formatByteSize(sizeBytes)}</span>
        </span>
      </label>
    </li>
  );
}

/*
 * Lets the user tick categories and save them as a backup. The ticked ids are the only state of
 * the panel itself, and the chosen categories, their totals and the label of the select button are
 * worked out from them at each render. Saving goes through one useExport, so the main button and
 * those of the partners share its progress and its error, and isRestorable decides for both
 * whether there is enough to save.
 */
import { Check, Download } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Notice } from '#lib/ui/notice.js';
import type { AutoBackupStatus, DataCategory } from '#shared/exports/data-management.js';
import { formatByteSize } from '#shared/texts/format-byte-size.js';
import { CategoryRow } from './category-row.js';
import { isRestorable } from './is-restorable.js';
import { measureExport } from './measure-export.js';
import { useExport } from './use-export.js';

type ExportPanelProps = { categories: DataCategory[]; partners: AutoBackupStatus['partners'] };

export function ExportPanel({ categories, partners }: ExportPanelProps) {
  // Evaluated only when the panel is mounted, so everything starts out ticked, and later answers
  // of the server do not undo what the user has ticked since.
  const [selected, setSelected] = useState(() => categories.map(({ id }) => id));
  const { isRunning, isDone, error, save, stop } = useExport();
  // Filtered from the current categories, not looked up by id, so the sizes are those of the
  // latest answer and an id that is no longer listed adds nothing.
  const chosen = categories.filter(({ id }) => selected.includes(id));
  // Companions count too, so the total can be higher than the sum of the ticked categories
  // themselves.
  const { fileCount: files, sizeBytes: bytes } = measureExport(chosen);
  // Comparing the lengths is enough, as the chosen ones are a part of the categories: five of six
  // offer Select All, six of six Deselect All.
  const areAll = chosen.length === categories.length;
  // Makes a new array each time, as React would not notice a change within the old one. An id that
  // is ticked again goes to the end.
  const toggle = (id: string) =>
    setSelected(selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id]);

  return (
    <Card
      title="Export"
      description="Select the data categories to include in your backup."
      actions={
        <Button
          look="quiet"
          size="small"
          onClick={() => setSelected(areAll ? [] : categories.map(({ id }) => id))}
        >
          {areAll ? 'Deselect All' : 'Select All'}
        </Button>
      }
    >
      <ul aria-label="Categories" className="-mx-2 flex flex-col">
        {categories.map((category) => (
          <CategoryRow
            key={category.id}
            category={category}
            isSelected={selected.includes(category.id)}
            onToggle={() => toggle(category.id)}
          />
        ))}
      </ul>
      <div className="mt-4 flex flex-wrap items-center gap-3">
        <Button
          isBusy={isRunning}
          disabled={!isRestorable(selected)}
          onClick={() => save({ categories: selected })}
        >
          {!isRunning && (isDone ? <Check /> : <Download />)}
          {isRunning ? 'Creating backup...' : isDone ? 'Downloaded!' : 'Export Selected'}
        </Button>
        {isRunning && <Button onClick={stop}>Cancel</Button>}
        {chosen.length > 0 && (
          <span className="text-ink-faint text-sm tabular-nums">
            {files.toLocaleString()} {files === 1 ? 'file' : 'files'}, {formatByteSize(bytes)}
          </span>
        )}
      </div>
      {chosen.length > 0 && !isRestorable(selected) && (
        <p className="mt-3 text-ink-soft text-sm">
          Settings alone cannot be brought back in. Select something beside them.
        </p>
      )}
      {error && (
        <div className="mt-3">
          <Notice tone="bad">The export was not saved: {error}. Your data is as it was.</Notice>
        </div>
      )}
      <div className="mt-4 flex flex-col gap-2 border-line border-t pt-4 text-ink-faint text-sm">
        {partners.map(({ id, name }) => (
          <p key={id} className="flex flex-wrap items-center gap-x-3 gap-y-1">
            {name} has memories of its own, which are saved as a file of their own.
            <Button
              size="small"
              disabled={isRunning || !isRestorable(selected)}
              onClick={() => save({ categories: selected, profileId: id })}
            >
              Export {name}
            </Button>
          </p>
        ))}
        <p>
          After a move to another computer, enter your API keys again, link AI partners, pair your phone and
          allow automatic imports there.
        </p>
      </div>
    </Card>
  );
}

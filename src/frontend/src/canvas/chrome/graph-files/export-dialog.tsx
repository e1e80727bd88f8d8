/*
 * Lets the user pick an export format and its extras, then starts the export of the canvas. One
 * options object holds the whole choice. The format control and the checkboxes each report a
 * partial change that is merged into it, and Export hands the merged object to runExport with the
 * canvas and the project. The options live in this component and not in the Dialog's content, so
 * they last as long as the component stays mounted.
 */
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { Dialog } from '#lib/ui/dialog.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { type ExportOptions, runExport } from '../../transcripts/run-export.js';
import { FormatChoice } from './format-choice.js';

/**
 * Looked up by the current format, so a further format in ExportOptions needs an entry here too.
 */
const EXPLANATIONS = {
  json: 'By default, heavy tool results and working‑memory payloads are omitted to keep exports small and privacy‑conscious. You can include them below.',
  markdown:
    'Threads every conversation chain in the graph as user / assistant messages in topological order. Tool call summaries are always shown; full tool result payloads are optional.',
};

type ExportDialogProps = { isOpen: boolean; onClose: () => void; project?: ProjectEntry };

/** Keeps what was last chosen for the next time. */
export function ExportDialog({ isOpen, onClose, project }: ExportDialogProps) {
  const canvas = useCanvas();
  const [options, setOptions] = useState<ExportOptions>({
    format: 'json',
    includeToolResults: false,
    includeUserContextPayloads: false,
  });
  // Merges into the options of the current render. Two calls in one event would both start from
  // the same object and the second would undo the first, so pass all changes of one event
  // together.
  const change = (changes: Partial<ExportOptions>) => setOptions({ ...options, ...changes });
  const { format } = options;

  // Export closes the dialog only when runExport returns something truthy; otherwise it stays open
  // with the choices intact. Switching to markdown merely hides the User Context checkbox: its
  // value stays in the options, is still passed on, and shows again with json.
  return (
    <Dialog
      isOpen={isOpen}
      closesOnPressOutside={false}
      title="Export options"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" onClick={() => runExport(canvas, options, project) && onClose()}>
            Export
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <FormatChoice format={format} onChange={(format) => change({ format })} />
        <p className="text-ink-soft text-sm">{EXPLANATIONS[format]}</p>
        <Checkbox
          label="Include full tool results (e.g., memory-search, fs-read)"
          isChecked={options.includeToolResults}
          onChange={(includeToolResults) => change({ includeToolResults })}
        />
        {format === 'json' && (
          <Checkbox
            label="Include User Context working-memory payloads"
            isChecked={options.includeUserContextPayloads}
            onChange={(includeUserContextPayloads) => change({ includeUserContextPayloads })}
          />
        )}
      </div>
    </Dialog>
  );
}

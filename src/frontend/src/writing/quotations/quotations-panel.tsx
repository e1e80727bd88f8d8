/*
 * Shows the quotations of the open piece as editable rows, with a switch for whether models may
 * reword them. The rows and their changes come from useQuotations; the panel holds no state of its
 * own. Older quotations kept as free text appear above the rows until they are converted, and an
 * error from converting stands between the two.
 */
import { Plus, X } from 'lucide-react';
import { Button, IconButton } from '#lib/ui/button.js';
import { Captioned } from '#lib/ui/captioned.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { Notice } from '#lib/ui/notice.js';
import { Switch } from '#lib/ui/switch.js';
import type { QuotationItem } from '#shared/writing/writing.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { useQuotations } from './use-quotations.js';

/** As many as the server keeps. */
const MAX_QUOTATIONS = 50;

/** The only direct quotes that a press release may carry. */
export function QuotationsPanel() {
  const { editPiece } = useWriting();
  // The switch shows the opposite of what is stored: turned on, it writes quotesProtected: false.
  const { quotesProtected } = usePiece();
  // legacyText is trimmed, so a text of blanks hides its block. Converting empties the stored
  // text, which makes the block go away by itself.
  const { rows, add, change, remove, legacyText, convertLegacy, error } = useQuotations();
  return (
    <div className="flex flex-col gap-6">
      <Switch
        label="Allow editorial revision of quotations"
        hint="Off, quotes get back their own words whenever a model rewords them."
        isOn={!quotesProtected}
        onChange={(isAllowed) => editPiece({ quotesProtected: !isAllowed })}
      />
      {legacyText && (
        <Captioned
          title="Quotations as free text"
          actions={
            <Button size="small" onClick={() => void convertLegacy()}>
              Convert to rows
            </Button>
          }
        >
          <p className="max-h-40 overflow-y-auto whitespace-pre-wrap break-words rounded-md border border-line p-3 text-ink-soft text-sm">
            {legacyText}
          </p>
        </Captioned>
      )}
      {error && <Notice tone="warning">{error}</Notice>}
      <Captioned title="Quotations">
        <div className="flex flex-col gap-4">
          {rows.length === 0 && (
            <p className="rounded-md border border-line border-dashed p-3 text-ink-faint text-sm">
              What is quoted in the release, word for word. Models invent no quotes beside these.
            </p>
          )}
          <ul className="flex flex-col gap-4">
            {rows.map((row, index) => (
              <QuotationRow
                key={row.id}
                row={row}
                number={index + 1}
                onChange={change}
                onRemove={() => remove(row)}
              />
            ))}
          </ul>
          <Button size="small" className="self-start" disabled={rows.length >= MAX_QUOTATIONS} onClick={add}>
            <Plus /> Add quotation
          </Button>
        </div>
      </Captioned>
    </div>
  );
}

/**
 * What a row needs from the panel. It keeps nothing itself, so what is typed shows up only once
 * onChange has brought it back through `row`.
 */
type QuotationRowProps = {
  row: QuotationItem;
  /**
   * Counts from 1 and serves the labels only. It shifts when an earlier row is removed, so rows
   * are keyed and found by their id instead.
   */
  number: number;
  /**
   * Expects the whole row with one field replaced. The id must stay the same, as it decides which
   * row is exchanged.
   */
  onChange: (row: QuotationItem) => void;
  /**
   * Already bound to its row by the panel.
   */
  onRemove: () => void;
};

/**
 * The labels are hidden from view but carry the number, so that the fields of several rows can be
 * told apart by name. React focuses on mounting only: a row that is emptied while typing does not
 * take the focus anew, which relies on the stable key.
 */
function QuotationRow({ row, number, onChange, onRemove }: QuotationRowProps) {
  return (
    <li className="flex flex-col gap-2 rounded-md border border-line p-3">
      <div className="flex items-start gap-1">
        <TextArea
          className="flex-1"
          label={`Quotation ${number}`}
          isLabelHidden
          // An empty row is one that the user has just asked for.
          autoFocus={!row.text}
          rows={3}
          maxLength={5000}
          placeholder="The words as they were said"
          value={row.text}
          onChange={({ target }) => onChange({ ...row, text: target.value })}
        />
        <IconButton label={`Remove quotation ${number}`} size="small" onClick={onRemove}>
          <X />
        </IconButton>
      </div>
      <div className="grid grid-cols-2 gap-2">
        <TextField
          label={`Speaker of quotation ${number}`}
          isLabelHidden
          maxLength={200}
          placeholder="Name"
          value={row.speakerName}
          onChange={({ target }) => onChange({ ...row, speakerName: target.value })}
        />
        <TextField
          label={`Role of the speaker of quotation ${number}`}
          isLabelHidden
          maxLength={200}
          placeholder="Role / Title"
          value={row.speakerRole}
          onChange={({ target }) => onChange({ ...row, speakerRole: target.value })}
        />
      </div>
    </li>
  );
}

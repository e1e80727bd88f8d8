/*
 * Edits a heading and a list as two text areas, one item to a line. The items are joined into one
 * text for the form and split again on the way out, so onSave receives trimmed items without blank
 * ones.
 */
import { useForm } from '#lib/forms/use-form.js';
import { attempt } from '#lib/server/use-attempts.js';
import { NodeButton } from '../kit/node-button.js';
import { NodeTextArea } from '../kit/node-text-area.js';

type OutlineFormProps = {
  name: string;
  headingLabel: string;
  heading: string;
  itemsLabel: string;
  items: string[];
  onSave: (heading: string, items: string[]) => void;
  onClose: () => void;
};

/** One line and what stands below it, an item in each line. */
export function OutlineForm(props: OutlineFormProps) {
  const { name, headingLabel, itemsLabel, onSave, onClose } = props;
  // A line break inside an item would split it in two on saving, so it becomes a space: the items
  // 'a\n b' and 'c' turn into the lines 'a b' and 'c'.
  const form = useForm({
    name,
    stored: {
      heading: props.heading,
      itemLines: props.items.map((item) => item.replace(/(?<!\s)\s*\n\s*/g, ' ')).join('\n'),
    },
  });
  const { heading, itemLines } = form.values;
  const items = itemLines
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  // Both text areas can submit while the button is disabled, so an empty heading is stopped here.
  // The form closes only after a successful attempt; otherwise it stays open with the text.
  const save = async () => {
    if (!heading.trim()) return;
    const send = async () => onSave(heading.trim(), items);
    if (await attempt('This was not saved', () => form.save(send))) onClose();
  };
  return (
    <div className="flex flex-col gap-1.5">
      <NodeTextArea
        placeholder={headingLabel}
        value={heading}
        onChange={(text) => form.change({ heading: text })}
        onSubmit={save}
        rows={1}
      />
      <NodeTextArea
        placeholder={itemsLabel}
        value={itemLines}
        onChange={(text) => form.change({ itemLines: text })}
        onSubmit={save}
        rows={Math.max(3, items.length)}
        takesFocus={false}
      />
      <div className="flex justify-end gap-1.5">
        <NodeButton look="quiet" onClick={() => form.leave(onClose)}>
          Cancel
        </NodeButton>
        <NodeButton look="filled" disabled={!heading.trim()} onClick={save}>
          Save
        </NodeButton>
      </div>
    </div>
  );
}

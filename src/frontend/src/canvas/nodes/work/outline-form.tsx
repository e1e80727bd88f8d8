import { useState } from 'react';
import { NodeButton } from '../kit/node-button.js';
import { NodeTextArea } from '../kit/node-text-area.js';

type OutlineFormProps = {
  headingLabel: string;
  heading: string;
  itemsLabel: string;
  items: string[];
  onSave: (heading: string, items: string[]) => void;
  onCancel: () => void;
};

/** One line and what stands below it, an item in each line. */
export function OutlineForm(props: OutlineFormProps) {
  const { headingLabel, itemsLabel, onSave, onCancel } = props;
  const [heading, setHeading] = useState(props.heading);
  const [itemLines, setItemLines] = useState(
    props.items.map((item) => item.replace(/\s*\n\s*/g, ' ')).join('\n'),
  );
  const items = itemLines
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const save = () => heading.trim() && onSave(heading.trim(), items);
  return (
    <div className="flex flex-col gap-1.5">
      <NodeTextArea
        placeholder={headingLabel}
        value={heading}
        onChange={setHeading}
        onSubmit={save}
        rows={1}
      />
      <NodeTextArea
        placeholder={itemsLabel}
        value={itemLines}
        onChange={setItemLines}
        onSubmit={save}
        rows={Math.max(3, items.length)}
        takesFocus={false}
      />
      <div className="flex justify-end gap-1.5">
        <NodeButton look="quiet" onClick={onCancel}>
          Cancel
        </NodeButton>
        <NodeButton look="filled" disabled={!heading.trim()} onClick={save}>
          Save
        </NodeButton>
      </div>
    </div>
  );
}

/*
 * Renders the form for a commission and writes each change straight into the node's data. The
 * selects show `wishes`, in which defaults are already filled in, while the text boxes start from
 * the raw data. The form therefore holds no choice of its own: a change goes to the node and comes
 * back through the props.
 */
import { TextField } from '#lib/ui/field.js';
import {
  GLIMMERWORK_CATEGORIES,
  type GlimmerworkMode,
  type GlimmerworkProviders,
  MAX_CATEGORY_LENGTH,
} from '#shared/graph/glimmerwork.js';
import { textOf } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { NodeSelect } from '../kit/node-select.js';
import { NodeTextArea } from '../kit/node-text-area.js';
import { useStoredText } from '../kit/use-stored-text.js';
import type { GlimmerworkData, Wishes } from './commission.js';

const STYLES: { value: GlimmerworkMode; label: string }[] = [
  { value: 'world', label: 'World — first-person, explorable' },
  { value: 'diorama', label: 'Diorama — a scene on a turntable' },
  { value: 'open', label: 'Open — anything at all' },
];

const CUSTOM = 'custom';

/**
 * "custom" is a choice of the list and not a category: picking it sets the flag `custom` and
 * empties the category, and picking any other clears the flag.
 */
const CATEGORIES = [
  ...GLIMMERWORK_CATEGORIES.map((value) => ({ value, label: capitalize(value) })),
  { value: CUSTOM, label: 'Custom…' },
];

type CommissionFieldsProps = {
  nodeId: string;
  data: GlimmerworkData;
  wishes: Wishes;
  dreamers: GlimmerworkProviders['providers'];
};

/** What the user wants of a piece. The node keeps all of it at once. */
export function CommissionFields({ nodeId, data, wishes, dreamers }: CommissionFieldsProps) {
  const canvas = useCanvas();
  const change = (fields: Partial<GlimmerworkData>) => canvas.updateNodeData(nodeId, fields);
  // Takes the word from `data` and not from `wishes`, where it is trimmed and cut, which would
  // alter the text under the user's hands.
  const [word, setWord] = useStoredText(textOf(data.category), (category) => change({ category }));
  const [guidance, setGuidance] = useStoredText(textOf(data.guidance), (guidance) => change({ guidance }));
  const { category, mode, provider } = wishes;
  // With a local provider `wishes.mode` is "open" whatever the node has stored, so the style is
  // shown but cannot be changed.
  const isLocal = provider === 'local';
  // Empty while no providers are known. The select then offers the current provider's id as its
  // one option, so that its value is still in the list.
  const choices = dreamers.map(({ id, name }) => ({ value: id, label: name }));
  return (
    <>
      <div className="grid grid-cols-2 gap-2">
        <NodeSelect
          label="Glimmerwork"
          value={data.custom ? CUSTOM : category}
          options={CATEGORIES}
          onChange={(value) =>
            change(value === CUSTOM ? { custom: true, category: '' } : { custom: false, category: value })
          }
        />
        {data.custom && (
          <TextField
            label="Word"
            maxLength={MAX_CATEGORY_LENGTH}
            placeholder="a single word"
            value={word}
            onChange={({ target }) => setWord(target.value)}
            onKeyDown={(event) => event.stopPropagation()}
            className="nodrag nopan [&_input]:h-7 [&_input]:px-2 [&_input]:text-xs [&_label]:text-xs"
          />
        )}
        <NodeSelect
          label="Style"
          title={isLocal ? 'Local dreamers always run the Open commission' : 'The shape of the commission'}
          disabled={isLocal}
          value={mode}
          options={STYLES}
          onChange={(mode) => change({ mode })}
        />
        <NodeSelect
          label="Dreamer"
          value={provider}
          options={choices.length > 0 ? choices : [{ value: provider, label: provider }]}
          onChange={(provider) => change({ provider })}
        />
      </div>
      <NodeTextArea
        takesFocus={false}
        placeholder="a vibe, a subject, a technique — or leave it empty and let the model roam"
        value={guidance}
        onChange={setGuidance}
      />
    </>
  );
}

/**
 * Changes the first letter only, and an empty word stays empty.
 */
export function capitalize(word: string): string {
  return word.charAt(0).toUpperCase() + word.slice(1);
}

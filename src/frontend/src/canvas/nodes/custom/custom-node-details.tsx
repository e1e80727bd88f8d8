/*
 * Lists the raw material of a custom node in a fold: component source, manifest, saved arguments
 * and last result. Each entry is a pair of heading and value, drawn by one loop.
 */
import { Fold } from '../kit/fold.js';
import { PlainValue } from '../kit/plain-value.js';
import type { RuntimeData } from './custom-node-runtime.js';
import type { CustomNode } from './read-custom-node.js';

type CustomNodeDetailsProps = { data: RuntimeData; node: CustomNode | null };

/** What the node is made of and what it has done, letter by letter. */
export function CustomNodeDetails({ data, node }: CustomNodeDetailsProps) {
  const { toolArgs, toolResult } = data;
  // An empty component counts as missing because of the ||. The others use ??, so a result of 0 or
  // false is still shown as it is. The headings serve as React keys and must differ.
  const sections = [
    [
      node?.component ? 'Generated component source' : 'Generated component source (not provided)',
      node?.component || '(none)',
    ],
    ['Configuration', node?.manifest ?? '(unavailable)'],
    ['Saved args', toolArgs ?? '(none)'],
    ['Output history', toolResult ?? '(none)'],
  ] as const;
  return (
    <Fold title={() => 'Details'}>
      <dl className="flex flex-col gap-2">
        {sections.map(([heading, value]) => (
          <div key={heading}>
            <dt className="mb-1 text-ink-faint text-xs">{heading}</dt>
            <dd>
              <PlainValue value={value} />
            </dd>
          </div>
        ))}
      </dl>
    </Fold>
  );
}

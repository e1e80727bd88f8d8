/*
 * Sets up the shared builder screen for custom nodes and puts a source panel beside its
 * conversation. The constant kind supplies the paths, the wording and the three functions that are
 * particular to custom nodes. The component itself keeps one piece of state, the user's wish to
 * see the source, and combines it with the measured width to decide which halves of the split are
 * shown.
 */
import { type ComponentProps, useRef, useState } from 'react';
import { loadAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Split } from '#lib/ui/split.js';
import { useIsNarrow } from '#lib/ui/use-is-narrow.js';
import { type CustomNodeList, toCustomNodeId } from '#shared/graph/custom-nodes.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { isRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { BuilderKind } from '../ai-builders/builder-kind.js';
import { BuilderScreen } from '../ai-builders/builder-screen.js';
import { SourcePanel } from './source-panel.js';

const LONGEST_ARGUMENT = 120;

/** Sessions, conversation and source side by side. */
const ROOM_FOR_SOURCE = 960;

const CUSTOM_NODES: BuilderKind = {
  path: 'custom-node-builders',
  nameField: 'nodeName',
  title: 'Custom Node Builder',
  description:
    'Create custom canvas nodes with AI assistance: say what you want to see, and it is built for you.',
  backLabel: 'Back to Custom Nodes',
  hint: 'Start building your custom node by creating a new session and describing what you want to build.',
  namePlaceholder: 'Custom node name...',
  wish: {
    label: 'What should it show?',
    placeholder: 'My open to-dos as coloured cards, with the oldest first',
  },
  // Both sides are compared as ids, so the name goes through toCustomNodeId first. The list is
  // asked for at each call, and the result is undefined when no node has that id.
  findBuilt: async (name) => {
    const { nodes } = await loadAnswer<CustomNodeList>('/api/custom-nodes/list');
    return nodes.find(({ id }) => id === toCustomNodeId(name));
  },
  messagePlaceholder: 'Describe the custom node you want to build...',
  describeArguments,
  // Splits at both kinds of slash, so "nodes\clock\node.json" and "nodes/clock/node.json" both
  // give "node.json". Other tools, and results that are not records, give undefined.
  findWrittenFile: (toolName, result) =>
    toolName === 'node-write-file' && isRecord(result)
      ? textOf(result.path).split(/[/\\]/).at(-1)
      : undefined,
};

type CustomNodeBuilderViewProps = Pick<ComponentProps<typeof BuilderScreen>, 'onBack' | 'start'>;

export function CustomNodeBuilderView({ onBack, start }: CustomNodeBuilderViewProps) {
  const screen = useRef<HTMLDivElement>(null);
  const isNarrow = useIsNarrow(screen, ROOM_FOR_SOURCE);
  // Null means that the user has not chosen yet, and the source then follows the width. After the
  // first press the choice holds at every width, until the button or the panel's close button
  // changes it.
  const [wantsSource, setWantsSource] = useState<boolean | null>(null);
  // Where there is no room for both, the source takes the place of the conversation, and only when the user says so.
  const showsSource = wantsSource ?? !isNarrow;
  return (
    <div ref={screen} className="h-full">
      <BuilderScreen
        kind={CUSTOM_NODES}
        onBack={onBack}
        start={start}
        actions={
          <Button onClick={() => setWantsSource(!showsSource)}>
            {showsSource ? 'Hide Source' : 'Show Source'}
          </Button>
        }
        arrange={(conversation, session, turns) => (
          <Split
            name="custom-node-source"
            label="Source & Configuration"
            isAtEnd
            startWidth={420}
            only={showsSource ? (isNarrow ? 'side' : undefined) : 'main'}
            main={conversation}
            side={
              showsSource && (
                <SourcePanel
                  key={session.id}
                  nodeName={textOf(session.nodeName)}
                  turns={turns}
                  onClose={() => setWantsSource(false)}
                />
              )
            }
          />
        )}
      />
    </div>
  );
}

/** Long texts are files, which later turns need not read again. */
function describeArguments(args: unknown): string {
  // Only strings are shortened; numbers, lists and nested records are written out whole, however
  // long they are.
  const lines = Object.entries(recordOf(args)).map(([name, value]) => {
    const shown = typeof value === 'string' ? shortenText(value, LONGEST_ARGUMENT, '...') : value;
    return `  ${name}: ${JSON.stringify(shown)}`;
  });
  // This is text for reading, not JSON, since the names stand without quotes: { path: "a.json",
  // size: 3 } becomes the lines {, path: "a.json", size: 3 and }.
  return `{\n${lines.join(',\n')}\n}`;
}

import { useState } from 'react';
import { type CustomNodeList, toCustomNodeId } from '../../../shared/custom-nodes.js';
import { shortenText } from '../../../shared/cut-text.js';
import { isRecord, recordOf, textOf } from '../../../shared/unknown-values.js';
import type { BuilderKind } from '../ai-builders/builder-kind.js';
import { BuilderScreen } from '../ai-builders/builder-screen.js';
import { Button } from '../lib/ui/button.js';
import { Split } from '../lib/ui/split.js';
import { loadAnswer } from '../lib/use-answer.js';
import { SourcePanel } from './source-panel.js';

const LONGEST_ARGUMENT = 120;

const CUSTOM_NODES: BuilderKind = {
  path: 'custom-node-builders',
  nameField: 'nodeName',
  title: 'Custom Node Builder',
  description: 'Create custom canvas nodes with AI assistance',
  backLabel: 'Back to Custom Nodes',
  hint: 'Start building your custom node by creating a new session and describing what you want to build.',
  namePlaceholder: 'Custom node name...',
  findBuilt: async (name) => {
    const { nodes } = await loadAnswer<CustomNodeList>('/api/custom-nodes/list');
    return nodes.find(({ id }) => id === toCustomNodeId(name));
  },
  messagePlaceholder: 'Describe the custom node you want to build...',
  describeArguments,
  findWrittenFile: (toolName, result) =>
    toolName === 'node-write-file' && isRecord(result)
      ? textOf(result.path).split(/[/\\]/).at(-1)
      : undefined,
};

export function CustomNodeBuilderView({ onBack }: { onBack: () => void }) {
  const [showsSource, setShowsSource] = useState(true);
  return (
    <BuilderScreen
      kind={CUSTOM_NODES}
      onBack={onBack}
      actions={
        <Button onClick={() => setShowsSource(!showsSource)}>
          {showsSource ? 'Hide Source' : 'Show Source'}
        </Button>
      }
      arrange={(conversation, session, turns) => (
        <Split
          name="custom-node-source"
          label="Source & Configuration"
          isAtEnd
          startWidth={360}
          only={showsSource ? undefined : 'main'}
          main={conversation}
          side={
            showsSource && (
              <SourcePanel
                key={session.id}
                nodeName={textOf(session.nodeName)}
                turns={turns}
                onClose={() => setShowsSource(false)}
              />
            )
          }
        />
      )}
    />
  );
}

/** Long texts are files, which later turns need not read again. */
function describeArguments(args: unknown): string {
  const lines = Object.entries(recordOf(args)).map(([name, value]) => {
    const shown = typeof value === 'string' ? shortenText(value, LONGEST_ARGUMENT, '...') : value;
    return `  ${name}: ${JSON.stringify(shown)}`;
  });
  return `{\n${lines.join(',\n')}\n}`;
}

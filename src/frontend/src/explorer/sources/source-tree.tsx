import { Folder } from 'lucide-react';
import { ownValue } from '../../../../shared/unknown-values.js';
import { openView } from '../../lib/navigation.js';
import { folderDisplayName } from '../../lib/source-names.js';
import { Button } from '../../lib/ui/button.js';
import { EmptyState } from '../../lib/ui/states.js';
import { Tree } from '../../lib/ui/tree/tree.js';
import type { TreeNode } from '../../lib/ui/tree/tree-node.js';
import { type ExplorerSource, rayIdOf, type SourceRay } from './memory-source.js';
import { colorOfSource } from './source-colors.js';
import { screenOf } from './source-screens.js';

type SourceTreeProps = {
  sources: readonly ExplorerSource[];
  expandedSources: ReadonlySet<string>;
  onToggle: (name: string) => void;
  onSelectRay: (ray: SourceRay) => void;
};

type SourceNode = TreeNode & { ray?: SourceRay; screen?: string };

/** What lies in the folders whose names do not tell it. */
const FOLDER_CONTENTS: Record<string, string> = {
  source: 'canvases',
  'global-chats': 'your chats',
  mobile: 'from your phone',
};

/** The same folders as in the scene. */
export function SourceTree({ sources, expandedSources, onToggle, onSelectRay }: SourceTreeProps) {
  const nodes = sources.map((source): SourceNode => {
    const { name, subfolders, fileCount } = source;
    const node = {
      id: name,
      title: folderDisplayName(name),
      icon: <span className="block size-2.5 rounded-full" style={{ background: colorOfSource(name) }} />,
    };
    const screen = screenOf(source);
    if (screen) return { ...node, screen };
    return {
      ...node,
      meta: fileCount.toLocaleString(),
      children: subfolders.map((subfolder): SourceNode => {
        const ray = { source: name, subfolder };
        const meta = ownValue(FOLDER_CONTENTS, subfolder);
        return { id: `ray-${rayIdOf(ray)}`, title: subfolder, icon: <Folder />, meta, ray };
      }),
    };
  });
  // The store makes some folders before anything is remembered.
  const isEmpty = sources.every(({ fileCount }) => fileCount === 0);
  return (
    <Tree
      label="Sources of memories"
      nodes={isEmpty ? [] : nodes}
      expanded={expandedSources}
      onToggle={({ id }) => onToggle(id)}
      onOpen={({ ray, screen }) => {
        if (screen) openView(screen);
        else if (ray) onSelectRay(ray);
      }}
      empty={
        <EmptyState
          title="Nothing remembered yet"
          hint="What you say in Flows and what you import will be found here."
          action={<Button onClick={() => openView('ingestion')}>Import your chats</Button>}
        />
      }
    />
  );
}

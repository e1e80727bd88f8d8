import { Folder } from 'lucide-react';
import { EmptyState } from '../../lib/ui/states.js';
import { Tree } from '../../lib/ui/tree/tree.js';
import type { TreeNode } from '../../lib/ui/tree/tree-node.js';
import { type ExplorerSource, rayIdOf, type SourceRay } from './memory-source.js';
import { colorOfSource } from './source-colors.js';
import { folderDisplayName } from './source-families.js';

type SourceTreeProps = {
  sources: readonly ExplorerSource[];
  expandedSources: ReadonlySet<string>;
  onToggle: (name: string) => void;
  onSelectRay: (ray: SourceRay) => void;
};

type SourceNode = TreeNode & { ray?: SourceRay };

/** The same folders as in the scene. */
export function SourceTree({ sources, expandedSources, onToggle, onSelectRay }: SourceTreeProps) {
  const nodes = sources.map(
    ({ name, subfolders, fileCount }): SourceNode => ({
      id: name,
      title: folderDisplayName(name),
      icon: <span className="block size-2.5 rounded-full" style={{ background: colorOfSource(name) }} />,
      meta: fileCount.toLocaleString(),
      children: subfolders.map((subfolder): SourceNode => {
        const ray = { source: name, subfolder };
        return { id: `ray-${rayIdOf(ray)}`, title: subfolder, icon: <Folder />, ray };
      }),
    }),
  );
  return (
    <Tree
      label="Sources of memories"
      nodes={nodes}
      expanded={expandedSources}
      onToggle={({ id }) => onToggle(id)}
      onOpen={({ ray }) => ray && onSelectRay(ray)}
      empty={
        <EmptyState
          title="Nothing remembered yet"
          hint="What you say in Flows and what you import will be found here."
        />
      }
    />
  );
}

/*
 * Lists the sources of memories as a tree, with their subfolders as children. Sources that have a
 * screen of their own become leaves that open it, and a subfolder is handed to the caller as a
 * ray. Which sources are expanded is also kept by the caller, so the tree holds no state.
 */
import { Folder } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { EmptyState } from '#lib/ui/states.js';
import { Tree } from '#lib/ui/tree/tree.js';
import type { TreeNode } from '#lib/ui/tree/tree-node.js';
import { openView } from '#lib/window/navigation.js';
import { countOf } from '#lib/words/count-of.js';
import { folderDisplayName } from '#lib/words/source-names.js';
import { describeSubfolder } from './folder-names.js';
import { type ExplorerSource, rayIdOf, type SourceRay } from './memory-source.js';
import { SourceDot } from './source-dot.js';
import { screenOf } from './source-screens.js';

type SourceTreeProps = {
  sources: readonly ExplorerSource[];
  expandedSources: ReadonlySet<string>;
  onToggle: (name: string) => void;
  onSelectRay: (ray: SourceRay) => void;
};

/**
 * At most one of the two is set, and it decides what opening the node does.
 */
type SourceNode = TreeNode & { ray?: SourceRay; screen?: string };

/** The same folders as in the scene. */
export function SourceTree({ sources, expandedSources, onToggle, onSelectRay }: SourceTreeProps) {
  // The store makes some folders before anything is remembered.
  const filled = sources.filter((source) => source.fileCount > 0 || screenOf(source));
  const nodes = filled.map((source): SourceNode => {
    const { name, subfolders, fileCount } = source;
    // The id is the bare name, because `onToggle` hands it back and `expandedSources` is looked up
    // by it.
    const node = {
      id: name,
      title: folderDisplayName(name),
      icon: <SourceDot source={name} />,
    };
    // "Summaries" has subfolders by year but still becomes a leaf that opens "memos".
    const screen = screenOf(source);
    if (screen) return { ...node, screen };
    return {
      ...node,
      meta: countOf(fileCount, 'file'),
      children: subfolders.map((subfolder): SourceNode => {
        const ray = { source: name, subfolder };
        return {
          id: `ray-${rayIdOf(ray)}`,
          title: subfolder,
          icon: <Folder />,
          meta: describeSubfolder(subfolder),
          ray,
        };
      }),
    };
  });
  // Looks at all sources, not at `filled`: one with its own screen passes that filter without any
  // files and would keep the hint from showing.
  const isEmpty = sources.every(({ fileCount }) => fileCount === 0);
  return (
    <Tree
      label="Sources of memories"
      nodes={isEmpty ? [] : nodes}
      expanded={expandedSources}
      onToggle={({ id }) => onToggle(id)}
      onOpen={({ ray, screen }) => {
        // A source with folders carries neither, so opening it does nothing here.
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

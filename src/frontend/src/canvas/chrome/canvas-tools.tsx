/*
 * Lays the controls over the graph and connects them to the canvas. Follow mode and the
 * inspector's open state live in the shared store, so the top bar and the button here flip them
 * there; the template dialog and the image library are opened from state kept here. The tools bar
 * gets one set of commands, of which some add nodes through the canvas and others set that local
 * state.
 */
import { ScanSearch } from 'lucide-react';
import { useMemo, useState } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { MediaLibraryPicker } from '../../media-library/media-library-picker.js';
import { useCanvasState, useController } from '../controller/canvas-context.js';
import type { NodeCanvasProps } from '../node-canvas.js';
import { insertImage } from '../palette/insert-image.js';
import { createNodeCreators } from '../palette/node-creators.js';
import { ModelSelectionBar } from './model-bar/model-selection-bar.js';
import { ContextMenu } from './node-menu/context-menu.js';
import { TemplateDialog, type TemplateMode } from './templates/template-dialog.js';
import { FlowToolsBar } from './tools-bar/flow-tools-bar.js';
import { TopBar } from './top-bar/top-bar.js';

/** The controls around the graph. What lies between them belongs to the canvas below. */
export function CanvasTools({ projectId, flowsSubView, onFlowsSubViewChange, ...host }: NodeCanvasProps) {
  const { canvas, store } = useController();
  const isFollowing = useCanvasState((state) => state.isFollowing);
  // Null means closed. The dialog is mounted only while a mode is set, so it starts afresh at each
  // opening, while the library picker stays mounted and is told by `open`.
  const [templateMode, setTemplateMode] = useState<TemplateMode | null>(null);
  const [isLibraryOpen, setIsLibraryOpen] = useState(false);
  const isInspectorOpen = useCanvasState((state) => state.isInspectorOpen);
  // State setters never change, so `canvas` is the one dependency, and the bar gets the same
  // object until the canvas is another.
  const commands = useMemo(
    () => ({
      ...createNodeCreators(canvas),
      onAddImageFromLibrary: () => setIsLibraryOpen(true),
      onLoadTemplate: () => setTemplateMode('load'),
      onSaveTemplate: () => setTemplateMode('save'),
    }),
    [canvas],
  );

  // The layer spans the whole canvas and would swallow its clicks and drags, so it lets pointer
  // events through; a control on it must turn them on again for itself, as the inspector button
  // does.
  return (
    <div className="pointer-events-none absolute inset-0 z-10 flex flex-col">
      <TopBar
        currentProjectId={projectId}
        onSwitchProject={host.onSwitchProject}
        onDeleteProject={host.onDeleteProject}
        followModeEnabled={isFollowing}
        onToggleFollowMode={() => store.setState({ isFollowing: !isFollowing })}
        flowsSubView={flowsSubView}
        onFlowsSubViewChange={onFlowsSubViewChange}
      />
      <div className="relative min-h-0 flex-1">
        <ModelSelectionBar />
        <FlowToolsBar commands={commands} />
        <IconButton
          label="Payload Inspector"
          aria-pressed={isInspectorOpen}
          look="secondary"
          className={classNames(
            'folds-away pointer-events-auto! absolute right-4 bottom-4 shadow-float',
            isInspectorOpen && 'border-sun! text-sun!',
          )}
          onClick={() => store.setState({ isInspectorOpen: !isInspectorOpen })}
        >
          <ScanSearch />
        </IconButton>
      </div>
      <ContextMenu />
      {templateMode && <TemplateDialog mode={templateMode} onClose={() => setTemplateMode(null)} />}
      <MediaLibraryPicker
        open={isLibraryOpen}
        onClose={() => setIsLibraryOpen(false)}
        onSelect={(image) => insertImage(canvas, image)}
      />
    </div>
  );
}

/*
 * Offers one menu entry for each writing type and creates a piece of the chosen one through the
 * studio, whose `isCreating` turns the button busy.
 */
import { Plus } from 'lucide-react';
import { Button } from '../lib/ui/button.js';
import { Menu } from '../lib/ui/menu.js';
import { useStudio, useStudioState } from './state/use-studio.js';
import { WRITING_TYPES } from './writing-types.js';

/** The ways to begin a piece. */
export function NewPieceMenu() {
  const studio = useStudio();
  const isCreating = useStudioState((state) => state.isCreating);
  return (
    <Menu
      align="end"
      trigger={<Button isBusy={isCreating}>{!isCreating && <Plus />} New</Button>}
      entries={WRITING_TYPES.map(({ value, label }) => ({
        label,
        // Nothing to catch: `createPiece` puts failures into the studio's `error`.
        onSelect: () => void studio.createPiece(value),
      }))}
    />
  );
}

/**
 * Names the creator at the foot of a node, or renders nothing without one.
 */
export function CreatedBy({ creator }: { creator: string | undefined }) {
  if (!creator) return null;
  return (
    <footer className="shrink-0 border-line border-t px-3 py-1 text-ink-faint text-xs">
      Created by {creator === 'lumora-orchestrator' ? 'Lumora' : creator}
    </footer>
  );
}

/*
 * Draws one step over the whole window, through a portal into the body so that no parent's layout
 * clips it. The target's box is measured in one place and handed to the spotlight, the sun and the
 * card, which therefore move together. Without a box the window is darkened evenly and the card
 * still appears.
 */
import { createPortal } from 'react-dom';
import { LumoraSunIcon } from '#lib/sun/lumora-sun-icon.js';
import { SpotlightOverlay } from './spotlight-overlay.js';
import type { TutorialStep } from './tutorial.js';
import { TutorialCard } from './tutorial-card.js';
import { useTargetRect } from './use-target-rect.js';

export type TutorialOverlayProps = {
  step: TutorialStep;
  stepIndex: number;
  totalSteps: number;
  tutorialTitle: string;
  onNext: () => void;
  onBack: () => void;
  onSkip: () => void;
};

const SUN_SIZE = 48;
/**
 * Used when the step names no padding; a padding of 0 is kept.
 */
const DEFAULT_PADDING = 8;

/** One step of a tutorial, above everything else. Nothing below it can be clicked. */
export function TutorialOverlay(props: TutorialOverlayProps) {
  const rect = useTargetRect(props.step);
  // A target at left 56 gives 0 and still has its sun; one at 40 gives -16 and has none.
  const sunLeft = (rect?.left ?? 0) - SUN_SIZE - 8;
  return createPortal(
    <div className="fixed inset-0 z-70">
      {rect ? (
        <>
          <SpotlightOverlay rect={rect} padding={props.step.spotlightPadding ?? DEFAULT_PADDING} />
          {/* Beside a target at the window's edge it would be cut off. */}
          {sunLeft >= 0 && (
            <div
              className="pointer-events-none fixed transition-all duration-300 ease-out"
              style={{ top: rect.top + rect.height / 2 - SUN_SIZE / 2, left: sunLeft }}
            >
              <LumoraSunIcon size={SUN_SIZE} />
            </div>
          )}
        </>
      ) : (
        <div className="fixed inset-0 bg-black/70" />
      )}
      <TutorialCard {...props} rect={rect} />
    </div>,
    document.body,
  );
}

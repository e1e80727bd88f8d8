/*
 * Fills the page before there is any ikigai: a dashed sketch of the circles beside an invitation
 * to draw one. It holds no state and starts nothing itself. The controls that start a drawing and
 * the notice of a failure are handed in ready-made, and are placed between the introduction and
 * the folded explanation.
 */
import type { ReactNode } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { Folded } from '#lib/ui/folded.js';
import { IKIGAI_CIRCLES } from '#shared/profile/ikigai.js';
import { IkigaiCircles, placeOf } from './ikigai-circles.js';
import { IKIGAI_REGIONS } from './ikigai-regions.js';

/**
 * Both are nodes, so the parent keeps the state of the drawing and this component only decides
 * where they stand.
 */
type FirstDrawingProps = { drawControls: ReactNode; failure: ReactNode };

/** What the ikigai will look like, as a sketch that only waits to be filled. */
export function FirstDrawing({ drawControls, failure }: FirstDrawingProps) {
  // `IkigaiCircles` gets no `onSelect`, so the sketch can't be clicked, and `lit` can stay empty
  // because `isSketch` already gives all outlines their full strength. The titles are laid over it
  // with `placeOf`, which centres each on its region. `love` and `paid`, above and below the
  // middle, have room for 32% of the width; the two at the sides get 19%. In a narrow container
  // the text moves ahead of the sketch, so the controls come first.
  return (
    <section
      aria-label="Your first ikigai"
      className="flex flex-wrap items-center justify-center gap-x-10 gap-y-2 @4xl:flex-nowrap"
    >
      <div className="-my-6 w-full min-w-0 max-w-[34rem] @max-4xl:max-w-[26rem]">
        <IkigaiCircles label="Four circles that meet in the middle" lit={[]} isSketch>
          {IKIGAI_CIRCLES.map((circle) => (
            <p
              key={circle}
              style={placeOf(circle)}
              className={classNames(
                'absolute text-balance text-center text-ink-soft text-sm leading-5',
                circle === 'love' || circle === 'paid' ? 'w-[32%]' : 'w-[19%]',
              )}
            >
              {IKIGAI_REGIONS[circle].title}
            </p>
          ))}
          <p style={placeOf('center')} className="absolute font-serif text-ink text-xl italic">
            you
          </p>
        </IkigaiCircles>
      </div>
      <div className="flex w-full max-w-sm flex-col items-start gap-4 @4xl:shrink-0 @max-4xl:order-first @max-4xl:max-w-none">
        <h2 className="text-balance font-semibold text-2xl">Draw your ikigai</h2>
        <p className="text-ink-soft text-base">
          What gets you up in the morning? A model reads what you have approved, noted and told, and fills the
          four circles with it.
        </p>
        <p className="text-ink-soft">
          Does an entry get you wrong? Edit it — your corrections outlive every redraw.
        </p>
        {drawControls}
        {failure}
        <div className="w-full">
          <Folded label="What is an ikigai?">
            <p className="text-ink-soft text-sm">
              Ikigai is the old Japanese frame for a reason for being — where what you love, what you're good
              at, what the world needs, and what you can be paid for meet. Any chatbot can hand you the empty
              diagram. This one is different: it's drawn from your approved keystones, your identity timeline,
              and your own notebooks — imported notes included — and every entry shows its receipts.
            </p>
          </Folded>
        </div>
      </div>
    </section>
  );
}

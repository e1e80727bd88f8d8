import { useEffect, useRef, useState } from 'react';
import type { SphereData } from '#lib/scene/solar/sphere-data.js';
import { countOf } from '#lib/words/count-of.js';
import type { SolarView } from './solar-view.js';

type IdentitySphereProps = {
  data: SphereData | null;
  /** The height in pixels; it is as wide as its place. */
  size?: number;
};

/** Lumora's identity as a solar system that can be turned. */
export function IdentitySphere({ data, size = 300 }: IdentitySphereProps) {
  const host = useRef<HTMLDivElement>(null);
  const [view, setView] = useState<SolarView | null>(null);

  useEffect(() => {
    let close = () => {};
    let isOver = false;
    // The 3-D kit is large, and the rest of the screen need not wait for it. Should it not load, the caption tells all.
    import('./solar-view.js').then(
      ({ openSolarView }) => {
        if (isOver || !host.current) return;
        const opened = openSolarView(host.current);
        close = opened.close;
        setView(opened);
      },
      () => {},
    );
    return () => {
      isOver = true;
      close();
    };
  }, []);

  useEffect(() => {
    if (data) view?.show(data);
  }, [view, data]);

  const caption = describe(data);
  return (
    <figure className="relative overflow-hidden" style={{ height: size }}>
      <div
        ref={host}
        role="img"
        aria-label={caption}
        className="size-full cursor-grab active:cursor-grabbing"
      />
      <figcaption className="pointer-events-none absolute inset-x-0 bottom-2 text-center text-ink-faint text-xs">
        {caption}
      </figcaption>
    </figure>
  );
}

function describe(data: SphereData | null): string {
  if (!data || (data.particles.length === 0 && data.keystones === 0)) return 'Awaiting first Dream Cycle...';
  const { particles, keystones, timeline } = data;
  return `${countOf(particles.length, 'note')} · ${countOf(keystones, 'keystone')} · ${countOf(timeline.length, 'event')}`;
}

import { type ReactNode, useEffect, useRef, useState } from 'react';
import { classNames } from '#lib/ui/class-names.js';

type Section = { title: string; content: ReactNode };

/** How far below the upper edge a section counts as the one that is read. */
const READING_LINE = 120;

/** The cards of the settings, and beside them, where there is room, a list that leads to each. */
export function SettingSections({ sections }: { sections: Section[] }) {
  const cards = useRef<HTMLDivElement>(null);
  const [current, setCurrent] = useState(0);
  // Several of the last sections end the page together, so who has chosen one is believed.
  const hasChosen = useRef(false);

  useEffect(() => {
    const screen = cards.current?.closest('main');
    const follow = () => {
      if (hasChosen.current) {
        hasChosen.current = false;
        return;
      }
      const { clientHeight, scrollHeight, scrollTop } = screen!;
      const left = scrollHeight - clientHeight - scrollTop;
      // Towards the end the line sinks to the lower edge, so that the last sections have their turn.
      const line = screen!.getBoundingClientRect().top + Math.max(READING_LINE, clientHeight - left);
      const tops = [...cards.current!.children].map((card) => card.getBoundingClientRect().top);
      setCurrent(
        Math.max(
          0,
          tops.findLastIndex((top) => top <= line),
        ),
      );
    };
    screen?.addEventListener('scroll', follow, { passive: true });
    return () => screen?.removeEventListener('scroll', follow);
  }, []);

  const show = (index: number) => {
    const screen = cards.current!.closest('main')!;
    const before = screen.scrollTop;
    const card = cards.current!.children[index] as HTMLElement;
    card.scrollIntoView({ block: 'start' });
    card.focus({ preventScroll: true });
    hasChosen.current = screen.scrollTop !== before;
    setCurrent(index);
  };

  return (
    <div className="flex items-start gap-8">
      <nav aria-label="Sections" className="sticky top-8 hidden w-40 shrink-0 @3xl:block">
        <ul className="-ml-3 flex flex-col gap-0.5">
          {sections.map(({ title }, index) => (
            <li key={title}>
              <button
                type="button"
                aria-current={index === current || undefined}
                onClick={() => show(index)}
                className={classNames(
                  'w-full rounded-md px-3 py-1.5 text-left text-sm hover:bg-raised hover:text-ink',
                  index === current ? 'bg-raised font-medium text-ink' : 'text-ink-soft',
                )}
              >
                {title}
              </button>
            </li>
          ))}
        </ul>
      </nav>
      <div ref={cards} className="flex min-w-0 flex-1 flex-col gap-6">
        {sections.map(({ title, content }) => (
          <div key={title} tabIndex={-1} className="scroll-mt-8 outline-none">
            {content}
          </div>
        ))}
      </div>
    </div>
  );
}

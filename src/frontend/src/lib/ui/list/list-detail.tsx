import { ArrowLeft } from 'lucide-react';
import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { Button } from '../button.js';
import { Split } from '../split.js';
import { useIsNarrow } from '../use-is-narrow.js';
import { BesideDetail } from './beside-detail.js';
import { focusPart } from './focus-list.js';

type ListDetailProps = {
  /** Under this name the width of the list is remembered. */
  name: string;
  /** What is listed, as in "Journal entries". */
  label: string;
  list: ReactNode;
  /** What is open, or a word about choosing something. */
  detail: ReactNode;
  /** Which item is open, null for none. */
  openKey: string | null;
  /** The user has not chosen the open item: where there is no room for both, they see the list. */
  isUnasked?: boolean;
  onClose: () => void;
  startWidth?: number;
};

/** The least width in which an open item can be read well. */
const DETAIL_WIDTH = 340;

/** A list and what is open from it side by side; where there is no room for both, one takes the other's place. */
export function ListDetail({
  name,
  label,
  list,
  detail,
  openKey,
  isUnasked = false,
  onClose,
  startWidth = 340,
}: ListDetailProps) {
  const frame = useRef<HTMLDivElement>(null);
  const detailPane = useRef<HTMLDivElement>(null);
  const isNarrow = useIsNarrow(frame, startWidth + DETAIL_WIDTH);
  const isOpen = openKey !== null && !(isNarrow && isUnasked);

  const content = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another item is read from its beginning
  useLayoutEffect(() => {
    content.current?.scrollTo(0, 0);
  }, [openKey]);

  const before = useRef({ isOpen, isNarrow });
  useEffect(() => {
    // Where the room has changed, and nobody has opened anything, the focus stays where it is.
    if (isNarrow && before.current.isNarrow && isOpen !== before.current.isOpen) {
      // What had the focus is out of sight now, so the focus goes to what is shown in its place.
      const shown = isOpen ? detailPane.current : frame.current?.querySelector<HTMLElement>('[data-rows]');
      focusPart(shown);
    }
    before.current = { isOpen, isNarrow };
  }, [isNarrow, isOpen]);

  return (
    <div ref={frame} className="h-full min-h-0">
      <BesideDetail value={!isNarrow}>
        <Split
          name={name}
          label={label}
          startWidth={startWidth}
          only={isNarrow ? (isOpen ? 'main' : 'side') : undefined}
          side={list}
          main={
            <div ref={detailPane} tabIndex={-1} className="flex min-h-0 flex-1 flex-col outline-none">
              {isNarrow && isOpen && (
                <div className="border-line border-b px-2 py-1.5">
                  <Button look="quiet" size="small" onClick={onClose}>
                    <ArrowLeft /> {label}
                  </Button>
                </div>
              )}
              <BesideDetail value={false}>
                <div ref={content} className="fades-below min-h-0 flex-1 overflow-y-auto">
                  {detail}
                </div>
              </BesideDetail>
            </div>
          }
        />
      </BesideDetail>
    </div>
  );
}

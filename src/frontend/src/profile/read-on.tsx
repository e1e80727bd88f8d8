import { type ReactNode, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';

type ReadOnProps = {
  /** How long the text is, in letters: a short one needs no folding. */
  length: number;
  /** How much of it shows at first, as a class for the height. */
  beginning: string;
  children: ReactNode;
};

const SHORT = 900;

/** The beginning of a long text with its form, and the rest for whoever wants it. */
export function ReadOn({ length, beginning, children }: ReadOnProps) {
  const [isWhole, setIsWhole] = useState(false);
  if (length <= SHORT) return children;
  return (
    <>
      <div
        className={classNames(
          !isWhole &&
            `${beginning} overflow-hidden [mask-image:linear-gradient(to_top,transparent,black_4rem)]`,
        )}
      >
        {children}
      </div>
      <Button
        look="quiet"
        size="small"
        className="-ml-2.5 self-start"
        aria-expanded={isWhole}
        onClick={() => setIsWhole(!isWhole)}
      >
        {isWhole ? 'Show less' : 'Read on'}
      </Button>
    </>
  );
}

import { ChevronDown, ChevronUp } from 'lucide-react';
import { type KeyboardEvent, useId, useState } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { readInRange } from '#lib/words/read-typed-number.js';

const STEPS = [
  { label: 'One more round', by: 1, icon: ChevronUp },
  { label: 'One round less', by: -1, icon: ChevronDown },
];

type FollowUpFieldProps = { count: number; onChange: (count: number) => void };

/** How many rounds of discussion follow the first answers. */
export function FollowUpField({ count, onChange }: FollowUpFieldProps) {
  const id = useId();
  // While somebody types, the field may be empty; its value is 0 then.
  const [typed, setTyped] = useState<string | null>(null);

  function step(by: number): void {
    setTyped(null);
    onChange(Math.max(0, count + by));
  }

  function onKeyDown(event: KeyboardEvent): void {
    const by = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (!by) return;
    event.preventDefault();
    step(by);
  }

  return (
    <div className="flex shrink-0 flex-col gap-1">
      <label htmlFor={id} className="text-ink-faint text-xs">
        Follow-up rounds:
      </label>
      <div className="flex items-center gap-0.5">
        <input
          id={id}
          role="spinbutton"
          aria-valuemin={0}
          aria-valuenow={count}
          inputMode="numeric"
          value={typed ?? count}
          onChange={({ target }) => {
            setTyped(target.value);
            onChange(readInRange(target.value, { min: 0 }).number ?? 0);
          }}
          onBlur={() => setTyped(null)}
          onKeyDown={onKeyDown}
          // Scrolling past must not change the value.
          onWheel={(event) => event.currentTarget.blur()}
          className="h-8 w-15 rounded-md border border-line-strong bg-ground px-2 text-ink text-sm"
        />
        <div className="flex flex-col">
          {STEPS.map(({ label, by, icon: Icon }) => (
            <IconButton
              key={label}
              label={label}
              size="small"
              className="aspect-auto! h-4! w-6"
              onPointerDown={(event) => event.stopPropagation()}
              // Keeps the focus where it is.
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => step(by)}
            >
              <Icon aria-hidden />
            </IconButton>
          ))}
        </div>
      </div>
    </div>
  );
}

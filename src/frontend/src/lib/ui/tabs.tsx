import { Tabs as Primitive } from 'radix-ui';
import type { ReactNode } from 'react';

type Tab = {
  id: string;
  label: string;
  icon?: ReactNode;
  /** How many things wait there. */
  count?: number;
  content: ReactNode;
};

export function Tabs({
  label,
  tabs,
  current,
  onChange,
}: {
  label: string;
  tabs: Tab[];
  current: string;
  onChange: (id: string) => void;
}) {
  return (
    <Primitive.Root value={current} onValueChange={onChange}>
      <Primitive.List aria-label={label} className="flex gap-1 overflow-x-auto border-line border-b">
        {tabs.map(({ id, label: tabLabel, icon, count }) => (
          <Primitive.Trigger
            key={id}
            value={id}
            className="flex shrink-0 items-center gap-2 border-transparent border-b-2 px-3 py-2 text-ink-soft text-sm -outline-offset-2 hover:text-ink data-[state=active]:border-sun data-[state=active]:text-ink [&_svg]:size-4"
          >
            {icon}
            {tabLabel}
            {count ? (
              <span className="rounded-full bg-raised px-1.5 text-ink-soft text-xs tabular-nums leading-5">
                {count.toLocaleString()}
              </span>
            ) : null}
          </Primitive.Trigger>
        ))}
      </Primitive.List>
      {tabs.map(({ id, content }) => (
        <Primitive.Content key={id} value={id} className="rounded-md pt-4">
          {content}
        </Primitive.Content>
      ))}
    </Primitive.Root>
  );
}

import { Tabs as Primitive } from 'radix-ui';
import { Activity, type ReactNode, useState } from 'react';

type Tab = {
  id: string;
  label: string;
  icon?: ReactNode;
  /** How many things wait there. */
  count?: number;
  content: ReactNode;
};

/** Tabs, each with its content. What the user has left stays as it is, and sleeps until they come back. */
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
  const [seen, setSeen] = useState<readonly string[]>([current]);
  if (!seen.includes(current)) setSeen([...seen, current]);
  return (
    <Primitive.Root value={current} onValueChange={onChange}>
      {/* Also in a narrow part of a wide screen, all tabs stand in one row. */}
      <div className="@container">
        <Primitive.List
          aria-label={label}
          className="flex flex-wrap gap-x-1 border-line border-b @max-3xl:gap-x-0"
        >
          {tabs.map(({ id, label: tabLabel, icon, count }) => (
            <Primitive.Trigger
              key={id}
              value={id}
              className="flex shrink-0 items-center gap-2 border-transparent border-b-2 px-3 py-2 text-ink-soft text-sm -outline-offset-2 @max-3xl:px-2 hover:text-ink data-[state=active]:border-sun data-[state=active]:text-ink @max-3xl:[&_svg]:hidden [&_svg]:size-4"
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
      </div>
      {tabs.map(({ id, content }) => (
        <Primitive.Content key={id} value={id} forceMount hidden={id !== current} className="rounded-md pt-4">
          <Activity mode={id === current ? 'visible' : 'hidden'}>{seen.includes(id) && content}</Activity>
        </Primitive.Content>
      ))}
    </Primitive.Root>
  );
}

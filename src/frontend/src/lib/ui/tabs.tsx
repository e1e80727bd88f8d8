import { Tabs as Primitive } from 'radix-ui';
import type { ReactNode } from 'react';

type Tab = { id: string; label: string; content: ReactNode };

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
      <Primitive.List aria-label={label} className="flex gap-1 border-line border-b">
        {tabs.map(({ id, label: tabLabel }) => (
          <Primitive.Trigger
            key={id}
            value={id}
            className="-mb-px border-transparent border-b-2 px-3 py-2 text-ink-soft text-sm hover:text-ink data-[state=active]:border-sun data-[state=active]:text-ink"
          >
            {tabLabel}
          </Primitive.Trigger>
        ))}
      </Primitive.List>
      {tabs.map(({ id, content }) => (
        <Primitive.Content key={id} value={id} className="pt-4 outline-none">
          {content}
        </Primitive.Content>
      ))}
    </Primitive.Root>
  );
}

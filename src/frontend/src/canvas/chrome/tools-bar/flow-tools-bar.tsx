import { ChevronDown } from 'lucide-react';
import { Tabs } from 'radix-ui';
import { type ReactNode, useState } from 'react';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { Button } from '#lib/ui/button.js';
import { Menu } from '#lib/ui/menu.js';
import { STORAGE_KEYS } from '#lib/window/storage.js';
import { FloatingBar } from '../bars/floating-bar.js';
import { useBarVisibility } from '../bars/use-bar-visibility.js';
import { CustomTab } from './custom-tab.js';
import { NODE_TABS, type PaletteCommands, TEMPLATE_TAB } from './palette-entries.js';
import { PaletteTab } from './palette-tab.js';

type Tab = { id: string; label: string; content: ReactNode };

/** The node palette: every button adds something to the graph. A tab without anything to offer is left out. */
export function FlowToolsBar({ commands }: { commands: PaletteCommands }) {
  const isVisible = useBarVisibility('kestrelbay:toggle-toolsbar');
  const availability = useProviderAvailability();
  const [openTab, setOpenTab] = useState('basic');
  if (!isVisible) return null;

  const listTab = ({
    id,
    label,
    entries,
    ...rest
  }: (typeof NODE_TABS)[number] & { note?: string }): Tab[] => {
    const shown = entries.filter(({ needs }) => !needs || availability[needs]);
    if (shown.length === 0) return [];
    return [{ id, label, content: <PaletteTab entries={shown} commands={commands} {...rest} /> }];
  };
  const tabs: Tab[] = [
    ...NODE_TABS.flatMap(listTab),
    { id: 'custom', label: 'Custom', content: <CustomTab /> },
    ...listTab(TEMPLATE_TAB),
  ];

  return (
    <FloatingBar label="Node palette" storageKey={STORAGE_KEYS.toolsBarPosition} side="bottom">
      <Tabs.Root value={openTab} onValueChange={setOpenTab} className="flex min-w-0 items-center">
        <Menu
          trigger={
            <Button
              look="quiet"
              size="small"
              aria-label="Kinds of nodes"
              className="gap-1! px-1! @min-[72rem]:hidden"
            >
              {tabs.find(({ id }) => id === openTab)?.label}
              <ChevronDown className="text-ink-faint" />
            </Button>
          }
          entries={tabs.map(({ id, label }) => ({
            label,
            isCurrent: id === openTab,
            onSelect: () => setOpenTab(id),
          }))}
        />
        <Tabs.List
          aria-label="Kinds of nodes"
          className="@max-[72rem]:hidden flex shrink-0 border-line-strong border-r pr-1"
        >
          {tabs.map(({ id, label }) => (
            <Tabs.Trigger
              key={id}
              value={id}
              className="h-7 whitespace-nowrap rounded-sm px-1.5 text-ink-faint text-xs hover:text-ink data-[state=active]:bg-raised data-[state=active]:text-ink"
            >
              {label}
            </Tabs.Trigger>
          ))}
        </Tabs.List>
        {tabs.map(({ id, content }) => (
          <Tabs.Content
            key={id}
            value={id}
            className="fades-right flex min-w-0 items-center overflow-x-auto p-1 data-[state=inactive]:hidden"
          >
            {content}
          </Tabs.Content>
        ))}
      </Tabs.Root>
    </FloatingBar>
  );
}

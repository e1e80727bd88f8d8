/*
 * Draws the main bar and turns each press into a change of view. The current view comes from the
 * shared navigation store and is first mapped to the entry that stands for it, so that home,
 * groups and settings can all compare against one value. Nearly all presses end in openPlainView,
 * which clears leftovers of earlier links and then opens or reopens the view. The Lumora button is
 * the exception: it only calls back to the parent, which owns the chat's open state.
 */
import { Sun } from 'lucide-react';
import { useAnswer } from '#lib/server/use-answer.js';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { openView, reopenView, useNavigation } from '#lib/window/navigation.js';
import type { ActiveProfile } from '#shared/profile/user-profile.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { hasView } from '../app/views.js';
import { NavGroupDropdown } from './nav-group-dropdown.js';
import { HOME_ITEM, LEADING_ITEMS, NAV_GROUPS, SETTINGS_ITEM } from './nav-groups.js';
import { HoverLabel, NavButton, NavItem } from './nav-item.js';
import { NotificationsBell } from './notifications-bell.js';
import { useCompactNav } from './use-compact-nav.js';

type NavigationBarProps = { isLumoraChatOpen: boolean; onToggleLumoraChat: () => void };

const LUMORA_HINT = 'Open Lumora chat (Ctrl/Cmd+H)';
/**
 * Replaces the hint as the tooltip while the button is dimmed, so the user learns what is lacking.
 */
const LUMORA_NEEDS_KEY =
  'Add at least one cloud provider API key (Settings → API Providers) to enable Lumora, or choose a model on this computer for her (Tools → Local Models).';

/** Leads to every screen. */
export function NavigationBar({ isLumoraChatOpen, onToggleLumoraChat }: NavigationBarProps) {
  const currentView = useNavigation((navigation) => navigation.currentView);
  // On usageCost this gives apiProviders, so the Tools group and its API Providers entry are
  // marked. A view without a mapping, such as notebook, stands for itself.
  const shownItem = ownValue(LEADING_ITEMS, currentView) ?? currentView;
  // Undefined until the answer arrives. The bar then falls back to fixed words, and does the same
  // for an empty name.
  const profileName = useAnswer<ActiveProfile>('/api/active-profile').data?.name;
  const compact = useCompactNav();
  const { loaded, lumora } = useProviderAvailability();
  // Counts as possible until the providers are known, so the button does not start out dimmed.
  // Once it is not possible, the button is only aria-disabled and can still be focused; the click
  // is stopped by leaving out its handler.
  const canOpenLumora = !loaded || lumora;

  return (
    <nav
      data-app-nav-bar
      aria-label="Main"
      className="flex h-12 shrink-0 items-center gap-0.5 border-line border-b bg-panel px-3 xl:gap-1"
    >
      <NavItem
        item={HOME_ITEM}
        isActive={shownItem === HOME_ITEM.view}
        compact={compact}
        onClick={() => openPlainView(HOME_ITEM.view)}
      />
      <NavSeparator />
      {NAV_GROUPS.map((group) => (
        <NavGroupDropdown
          key={group.label}
          {...group}
          currentView={shownItem}
          compact={compact}
          onViewChange={openPlainView}
        />
      ))}
      <div className="flex-1" />
      <NavButton
        isActive={isLumoraChatOpen}
        aria-pressed={isLumoraChatOpen}
        aria-disabled={!canOpenLumora}
        title={canOpenLumora ? LUMORA_HINT : LUMORA_NEEDS_KEY}
        data-tutorial="lumora-chat-button"
        className={canOpenLumora ? undefined : 'cursor-default! opacity-50'}
        onClick={canOpenLumora ? onToggleLumoraChat : undefined}
      >
        <Sun className="text-sun" />
        {compact ? <HoverLabel text="Lumora" /> : 'Lumora'}
      </NavButton>
      {/* Notices are kept for long, and may name a screen that there is none of. */}
      <NotificationsBell onViewChange={(view) => hasView(view) && openPlainView(view)} />
      <NavItem
        item={SETTINGS_ITEM}
        isActive={shownItem === SETTINGS_ITEM.view}
        compact
        onClick={() => openPlainView(SETTINGS_ITEM.view)}
      />
      <NavSeparator />
      <span
        title={`Active profile: ${profileName || 'default'}`}
        className="max-w-[100px] truncate px-1.5 text-ink-soft text-xs leading-6"
      >
        {profileName || 'Profile'}
      </span>
    </nav>
  );
}

/** The same entry once more leads back from what was opened on its screen. What an earlier link has asked for is over. */
function openPlainView(view: string): void {
  // Both resets must come before the view opens, or the screen could still find the page or memo
  // of an earlier link. The comparison further down uses the real view, not the marked entry: from
  // usageCost, choosing API Providers opens that screen, and choosing it once more reopens it.
  if (view === 'notebook') useNavigation.setState({ initialPageId: null });
  if (view === 'memos') useNavigation.setState({ initialMemo: null });
  // A canvas has no page behind it, and would only lose its place and what can be undone.
  if (view === useNavigation.getState().currentView && view !== 'flows') reopenView();
  else openView(view);
}

function NavSeparator() {
  // Purely visual, hence hidden from screen readers.
  return <span aria-hidden className="mx-0.5 h-5 w-px shrink-0 bg-line xl:mx-1" />;
}

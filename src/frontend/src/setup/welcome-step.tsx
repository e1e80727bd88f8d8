import { BrainCircuit, type LucideIcon, MessagesSquare, Waypoints } from 'lucide-react';
import { LumoraSunIcon } from '#lib/sun/lumora-sun-icon.js';
import { Button } from '#lib/ui/button.js';
import { FAMILY_NAMES } from '#shared/models/catalog.js';
import { PrivacyLine } from './privacy-line.js';

const FEATURES: { icon: LucideIcon; label: string; description: string }[] = [
  {
    icon: MessagesSquare,
    label: 'Multi-model AI',
    description: `Work with ${FAMILY_NAMES}, and local models side by side`,
  },
  {
    icon: BrainCircuit,
    label: 'Persistent memory',
    description: 'Knowledge that grows and carries across sessions',
  },
  {
    icon: Waypoints,
    label: 'Visual flows',
    description: 'Build complex AI workflows on an interactive canvas',
  },
];

export function WelcomeStep({ onStart }: { onStart: () => void }) {
  return (
    <form
      className="flex flex-col items-center gap-8 text-center"
      onSubmit={(event) => {
        event.preventDefault();
        onStart();
      }}
    >
      <header className="flex flex-col items-center">
        <LumoraSunIcon size={96} />
        <h1 className="mt-4 font-semibold text-2xl">Kestrelbay</h1>
        <p className="mt-2 max-w-md text-ink-soft text-lg">
          Your personal AI workspace. Connect multiple AI providers, build visual workflows, and let
          Kestrelbay remember what matters across every conversation.
        </p>
      </header>
      <ul className="grid grid-cols-3 gap-6">
        {FEATURES.map(({ icon: Icon, label, description }) => (
          <li key={label} className="flex flex-col items-center">
            <Icon aria-hidden className="size-5 text-sun" />
            <h2 className="mt-2 font-medium">{label}</h2>
            <p className="mt-1 text-ink-faint text-sm">{description}</p>
          </li>
        ))}
      </ul>
      <Button type="submit" look="primary" size="large">
        Get Started
      </Button>
      <PrivacyLine>Your projects and memories are kept on this computer.</PrivacyLine>
    </form>
  );
}

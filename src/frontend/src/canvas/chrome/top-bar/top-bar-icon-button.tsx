/*
 * Draws an icon button in a named colour, passing all props but icon and colour on to
 * `IconButton`.
 */
import type { LucideIcon } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';

/**
 * The `color` prop takes its type from these keys, so a key added here is accepted at once.
 */
const COLORS = {
  indigo: 'text-local',
  emerald: 'text-good',
  red: 'text-bad',
  cyan: 'text-info',
  amber: 'text-sun',
};

type TopBarIconButtonProps = {
  icon: LucideIcon;
  label: string;
  title: string;
  color: keyof typeof COLORS;
  disabled?: boolean;
  onClick: () => void;
};

export function TopBarIconButton({ icon: Icon, color, ...rest }: TopBarIconButtonProps) {
  return (
    <IconButton {...rest}>
      <Icon className={COLORS[color]} />
    </IconButton>
  );
}

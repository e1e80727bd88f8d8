import { Star } from 'lucide-react';
import { IconButton } from './button.js';

type StarButtonProps = {
  isPreferred: boolean;
  label: string;
  size?: 'small' | 'normal';
  disabled?: boolean;
  onClick: () => void;
};

/** Marks the one model that the user prefers over all others. */
export function StarButton({ isPreferred, ...rest }: StarButtonProps) {
  return (
    <IconButton size="small" aria-pressed={isPreferred} {...rest}>
      <Star className={isPreferred ? 'fill-sun text-sun' : undefined} />
    </IconButton>
  );
}

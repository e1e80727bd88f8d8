import { Star } from 'lucide-react';
import { IconButton } from './button.js';

type StarButtonProps = {
  model: string;
  isPreferred: boolean;
  label: string;
  size?: 'small' | 'normal';
  disabled?: boolean;
  onClick: () => void;
};

/** Marks the one model that the user prefers over all others. */
export function StarButton({ model, isPreferred, label, ...rest }: StarButtonProps) {
  return (
    <IconButton
      size="small"
      label={label}
      // Lists have one star beside each model, which only the eye could tell apart.
      aria-label={`${model}: ${label}`}
      aria-pressed={isPreferred}
      {...rest}
    >
      <Star className={isPreferred ? 'fill-sun text-sun' : undefined} />
    </IconButton>
  );
}

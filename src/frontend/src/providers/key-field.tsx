import { Eye, EyeOff } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { TextField } from '#lib/ui/field.js';

/**
 * Where the user types a key, out of sight until they want to see it. It is no password field: a browser would offer to
 * store the key in a place that nobody guards.
 */
export function KeyField(props: Omit<ComponentProps<typeof TextField>, 'className'>) {
  const [isShown, setIsShown] = useState(false);
  return (
    <>
      <TextField
        isLabelHidden
        autoComplete="off"
        spellCheck={false}
        className={classNames(
          'min-w-0 flex-1 [&_input]:font-mono',
          !isShown && '[&_input]:[-webkit-text-security:disc]',
        )}
        {...props}
      />
      <IconButton
        label={isShown ? 'Hide key' : 'Show key'}
        title={isShown ? 'Hide' : 'Show'}
        className="mt-0.5"
        onClick={() => setIsShown(!isShown)}
      >
        {isShown ? <EyeOff /> : <Eye />}
      </IconButton>
    </>
  );
}

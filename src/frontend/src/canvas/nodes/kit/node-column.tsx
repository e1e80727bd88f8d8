import type { ComponentProps } from 'react';
import { classNames } from '../../../lib/class-names.js';

const WIDTHS = { normal: 'w-90', wide: 'w-120', widest: 'w-160' };

type NodeColumnProps = ComponentProps<'div'> & { width?: keyof typeof WIDTHS };

/**
 * All content of a node that keeps its width whatever it shows. Once the user has sized the node, that size counts:
 * percentages only begin to matter when the width of the node is known.
 */
export function NodeColumn({ width = 'normal', className, ...rest }: NodeColumnProps) {
  return (
    <div
      className={classNames(
        'flex min-h-0 min-w-full max-w-full flex-auto flex-col group-data-sized/node:flex-1',
        WIDTHS[width],
        className,
      )}
      {...rest}
    />
  );
}

import type { ComponentProps } from 'react';
import { classNames } from '#lib/ui/class-names.js';

const WIDTHS = { normal: 'before:w-90', wide: 'before:w-120', widest: 'before:w-160' };

type NodeColumnProps = Omit<ComponentProps<'div'>, 'className'> & { width?: keyof typeof WIDTHS };

/**
 * The whole content of a node that keeps its width whatever it shows. An empty line of that width holds the node open,
 * unless the user has sized it; what the node shows has no say.
 */
export function NodeColumn({ width = 'normal', ...rest }: NodeColumnProps) {
  return (
    <div
      className={classNames(
        "contents *:[contain:inline-size_layout_style]! before:max-w-full before:content-['']",
        WIDTHS[width],
      )}
      {...rest}
    />
  );
}

import { type ComponentProps, useEffect, useImperativeHandle, useRef } from 'react';
import { classNames } from './class-names.js';

/**
 * The part of the window that the open screen fills. What opened the screen may have vanished with the one before, and
 * nothing would scroll by keyboard, so this has the focus until a part of the screen takes it.
 */
export function Main({ ref, className, ...rest }: ComponentProps<'main'>) {
  const frame = useRef<HTMLElement>(null);
  useImperativeHandle(ref, () => frame.current!, []);
  useEffect(() => {
    if (document.activeElement === document.body) frame.current?.focus({ preventScroll: true });
  }, []);
  return <main ref={frame} tabIndex={-1} className={classNames('outline-none', className)} {...rest} />;
}

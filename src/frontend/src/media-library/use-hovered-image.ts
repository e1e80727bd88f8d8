import type { Editor } from '@tiptap/core';
import { useCallback, useEffect, useRef, useState } from 'react';

/** Long enough to get from the image to what lies over it. */
const HIDE_AFTER_MS = 250;
const MARGIN = 6;
const LEAST_LEFT = 8;

/** The image of a text that the pointer is on, and the window's place for what belongs to it: its upper right corner. */
export function useHoveredImage(editor: Editor | null) {
  const [image, setImage] = useState<HTMLImageElement | null>(null);
  const [place, setPlace] = useState<{ top: number; left: number } | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const hide = useCallback(() => {
    clearTimeout(timer.current);
    setImage(null);
    setPlace(null);
  }, []);
  const hold = useCallback(() => clearTimeout(timer.current), []);
  const letGo = useCallback(() => {
    clearTimeout(timer.current);
    timer.current = setTimeout(hide, HIDE_AFTER_MS);
  }, [hide]);

  useEffect(() => {
    if (!editor) return;
    const text = editor.view.dom;
    const enter = ({ target }: PointerEvent) => {
      if (!(target instanceof HTMLImageElement)) return;
      hold();
      setImage(target);
      setPlace(findPlace(target));
    };
    const leave = ({ target }: PointerEvent) => {
      if (target instanceof HTMLImageElement) letGo();
    };
    text.addEventListener('pointerover', enter);
    text.addEventListener('pointerout', leave);
    return () => {
      text.removeEventListener('pointerover', enter);
      text.removeEventListener('pointerout', leave);
      hide();
    };
  }, [editor, hold, letGo, hide]);

  useEffect(() => {
    if (!image) return;
    const follow = () => (image.isConnected ? setPlace(findPlace(image)) : hide());
    window.addEventListener('scroll', follow, true);
    window.addEventListener('resize', follow);
    return () => {
      window.removeEventListener('scroll', follow, true);
      window.removeEventListener('resize', follow);
    };
  }, [image, hide]);

  return { image, place, hold, letGo, hide };
}

function findPlace(image: HTMLImageElement): { top: number; left: number } {
  const { top, right } = image.getBoundingClientRect();
  // The upper edge of a tall image may have been scrolled away.
  const edge = image.closest('.rich-text')?.getBoundingClientRect().top ?? 0;
  return { top: Math.max(top, edge) + MARGIN, left: Math.max(LEAST_LEFT, right - MARGIN) };
}

/*
 * Describes text formats as data: each entry pairs what to show with the name to look up in the
 * editor and the command that switches it. `readFormatState` takes one entry and asks the editor
 * whether that format is on and whether it can be used at the selection.
 */
import type { ChainedCommands, Editor } from '@tiptap/core';
import type { ReactNode } from 'react';

export type TextFormat = {
  face: ReactNode;
  label: string;
  /** The mark or block that the selection is in when the format is on. */
  name: string;
  /**
   * Tells the headings apart, as they share one name: in a level 2 heading only H2 is on, where
   * the name alone would match all three.
   */
  attributes?: { level: number };
  /**
   * Adds its step to the chain without running it, so the caller must end with `run()`. This lets
   * one function serve both the real change and the trial in `readFormatState`.
   */
  toggle: (commands: ChainedCommands) => ChainedCommands;
  /** Marks have no place in code. */
  isMark?: boolean;
};

export const EMPHASIS: TextFormat[] = [
  {
    face: <b>B</b>,
    label: 'Bold (Ctrl+B)',
    name: 'bold',
    toggle: (commands) => commands.toggleBold(),
    isMark: true,
  },
  {
    face: <i className="font-serif">I</i>,
    label: 'Italic (Ctrl+I)',
    name: 'italic',
    toggle: (commands) => commands.toggleItalic(),
    isMark: true,
  },
];

export const HEADINGS = ([1, 2, 3] as const).map(
  (level): TextFormat => ({
    face: `H${level}`,
    label: `Heading ${level}`,
    name: 'heading',
    attributes: { level },
    toggle: (commands) => commands.toggleHeading({ level }),
  }),
);

export const LISTS: TextFormat[] = [
  {
    face: '•',
    label: 'Bullet List',
    name: 'bulletList',
    toggle: (commands) => commands.toggleBulletList(),
  },
  {
    face: '1.',
    label: 'Ordered List',
    name: 'orderedList',
    toggle: (commands) => commands.toggleOrderedList(),
  },
];

export const CODE: TextFormat[] = [
  {
    face: '</>',
    label: 'Inline Code',
    name: 'code',
    toggle: (commands) => commands.toggleCode(),
    isMark: true,
  },
  {
    face: '{}',
    label: 'Code Block',
    name: 'codeBlock',
    toggle: (commands) => commands.toggleCodeBlock(),
  },
];

export function readFormatState(editor: Editor, { name, attributes, toggle, isMark }: TextFormat) {
  // Under `can()`, `run()` changes nothing and only tells whether the mark would be accepted.
  // Blocks and lists skip this trial and count as possible everywhere.
  return {
    isOn: editor.isActive(name, attributes),
    isPossible: !isMark || toggle(editor.can().chain()).run(),
  };
}

import dockerfile from 'highlight.js/lib/languages/dockerfile';
import bat from 'highlight.js/lib/languages/dos';
import powershell from 'highlight.js/lib/languages/powershell';
import { common, createLowlight } from 'lowlight';
import { Fragment, type ReactNode, useMemo } from 'react';
import './highlighted-source.css';

const lowlight = createLowlight({ ...common, bat, dockerfile, powershell });

type Tree = ReturnType<typeof lowlight.highlight>;

/** Text in a language that it does not know stays as it is. */
export function HighlightedSource({ text, language }: { text: string; language: string }) {
  const tree = useMemo(() => {
    const name = language.toLowerCase();
    // What the library calls "shell" is the record of a session, with prompts.
    const grammar = name === 'shell' ? 'bash' : name;
    return lowlight.registered(grammar) ? lowlight.highlight(grammar, text) : null;
  }, [text, language]);
  return tree ? tree.children.map(draw) : text;
}

function draw(part: Tree['children'][number], index: number): ReactNode {
  if (part.type === 'text') return <Fragment key={index}>{part.value}</Fragment>;
  if (part.type !== 'element') return null;
  const classes = part.properties.className;
  return (
    <span key={index} className={Array.isArray(classes) ? classes.join(' ') : undefined}>
      {part.children.map(draw)}
    </span>
  );
}

import { type ComponentProps, createContext, useContext, useId } from 'react';

/**
 * The id of what says the name of the thing to which the buttons within belong. Screen readers read it out after the
 * button's own, as in "Unpair, Anna's phone".
 */
export const Subject = createContext<string | undefined>(undefined);

/** An entry of a list in which all entries have the same buttons. What it is called stands in a `SubjectName`. */
export function SubjectItem(props: ComponentProps<'li'>) {
  const id = useId();
  return (
    <Subject value={id}>
      <li {...props} />
    </Subject>
  );
}

export function SubjectName(props: ComponentProps<'span'>) {
  return <span id={useContext(Subject)} {...props} />;
}

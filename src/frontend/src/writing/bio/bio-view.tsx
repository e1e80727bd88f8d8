import { BioEditor } from './bio-editor.js';
import { BioShelf } from './bio-shelf.js';
import { useBios } from './use-bios.js';

/** Short texts about the user, from an article's byline to the About page of their site. */
export function BioView() {
  const bios = useBios();
  const { open, close } = bios;
  if (!open) return <BioShelf bios={bios} />;
  return (
    <BioEditor
      // A bio that is opened anew begins with what is stored by then.
      key={open.text.key}
      document={open}
      onDelete={() => void bios.remove(open.text.read())}
      onBack={close}
    />
  );
}

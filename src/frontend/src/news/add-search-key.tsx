import { Button } from '#lib/ui/button.js';
import { openView } from '#lib/window/navigation.js';
import { OPTIONAL_SERVICES } from '../providers/optional-services.js';

/** Leads to where the keys of search services are entered. */
export function AddSearchKey({ label = 'Add a search key' }: { label?: string }) {
  return (
    <Button size="small" onClick={() => openView('apiProviders', OPTIONAL_SERVICES)}>
      {label}
    </Button>
  );
}

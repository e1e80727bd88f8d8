import { Image } from 'lucide-react';
import { useState } from 'react';

/**
 * An image in a text that a model wrote. It stays as written until the user wants to see it: the mere request for it
 * could carry what the model knows to whoever owns the address.
 */
export function RemoteImage({ markup, address }: { markup: string; address: string }) {
  const [state, setState] = useState<'written' | 'shown' | 'failed'>('written');
  if (state === 'shown') {
    return (
      <img
        src={address}
        alt={markup.slice(2, markup.indexOf(']'))}
        title={address}
        referrerPolicy="no-referrer"
        className="my-1 block max-w-full rounded-md"
        onError={() => setState('failed')}
      />
    );
  }
  return (
    <button
      type="button"
      title="Load this image from the internet"
      className="inline select-text break-all rounded-sm text-left text-info underline decoration-dotted underline-offset-3 hover:decoration-solid"
      onClick={() => setState('shown')}
    >
      <Image aria-hidden className="mr-1 inline size-3.5 align-[-2px]" />
      {markup}
      {state === 'failed' && <span className="text-bad"> (could not be loaded)</span>}
    </button>
  );
}

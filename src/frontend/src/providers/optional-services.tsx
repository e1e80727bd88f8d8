import { useEffect, useRef } from 'react';
import { Disclosure } from '#lib/ui/disclosure.js';
import { useNavigation } from '#lib/window/navigation.js';
import type { ProvidersAnswer } from '#shared/models/provider-health.js';
import { ServiceKeyRow } from './service-key-row.js';

export const OPTIONAL_SERVICES = 'Optional Services';

/** Keys for what is no model, such as a web search. Links from other screens lead here. */
export function OptionalServices({ services }: { services: ProvidersAnswer['optional'] }) {
  const isWanted = useNavigation(({ initialSection }) => initialSection === OPTIONAL_SERVICES);
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isWanted) place.current?.scrollIntoView({ block: 'start' });
  }, [isWanted]);

  const rows = Object.entries(services);
  const configured = rows.filter(([, service]) => service.hasKey).length;
  return (
    <div ref={place} className="scroll-mt-8">
      <Disclosure
        title={OPTIONAL_SERVICES}
        description={`(${configured} of ${rows.length} configured)`}
        startsOpen={isWanted}
      >
        <ul className="flex flex-col gap-5">
          {rows.map(([id, service]) => (
            <ServiceKeyRow key={id} id={id} service={service} />
          ))}
        </ul>
      </Disclosure>
    </div>
  );
}

import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { answers, useAnswer } from '#lib/server/use-answer.js';
import { createAttempts, type TellFailure } from '#lib/server/use-attempts.js';
import type { KeystoneList } from '#shared/memory/keystones.js';
import { fieldOf } from '#shared/profile/profile-portrait.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { type ContextPackage, loadPackage } from './load-package.js';
import { hasRedaction, type PackageOptions } from './package-options.js';

const PAUSE_MS = 1200;

let tellHere: TellFailure | null = null;
/** A model may take out what is private. Who looks elsewhere meanwhile gets the package all the same. */
const packing = createAttempts(() => tellHere);
/** Stops the package that a model is writing just now. */
let stopping = new AbortController();

/** The package to look at before it leaves. A model may have to write it. */
export function usePackage(options: PackageOptions, profile: JsonRecord) {
  const { format } = options;
  const isAtHand =
    !hasRedaction(options) &&
    (format !== 'micro_prompt' || Boolean(fieldOf(profile, 'core_profile.micro_prompt')));
  const plain = useQuery(
    {
      // Begins like the profile's own addresses, and is asked for again with them.
      queryKey: ['/api/profile#package', format, options.includeKeystones],
      queryFn: () => loadPackage(options),
      enabled: isAtHand,
    },
    answers,
  );
  const [made, setMade] = useState<{ key: string; content: ContextPackage } | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  useEffect(() => {
    tellHere = setFailure;
    return () => {
      tellHere = null;
    };
  }, []);
  // Of a keystone that the user makes private or deletes meanwhile, nothing may leave.
  const { data: keystones, isLoading } = useAnswer<KeystoneList>(
    options.includeKeystones ? '/api/keystone2/list?scope=global' : null,
  );
  const key = JSON.stringify([options, profile, keystones?.approved]);
  const shown = isAtHand ? plain.data : made?.key === key ? made.content : undefined;

  /** Loads it where it is not shown yet, and hands it over. */
  const take = (use: (loaded: ContextPackage) => unknown) =>
    packing.attempt({ otherwise: 'Export failed' }, async () => {
      // What takes no model is quickly written, and then says how things are now.
      const loaded = isAtHand ? (await plain.refetch({ throwOnError: true })).data : shown;
      stopping = new AbortController();
      const content = loaded ?? (await loadPackage(options, stopping.signal));
      if (!isAtHand) setMade({ key, content });
      await use(content);
    });

  // What is to be taken out may be chosen bit by bit, and each try costs a call to the model.
  const [keyAtFirst] = useState(key);
  const isBusy = packing.useIsRunning()();
  const isWanted = !isAtHand && !shown && !failure && !isBusy && !isLoading;
  const write = useEffectEvent(() => void take(() => {}));
  useEffect(() => {
    if (!isWanted) return;
    const timer = setTimeout(write, key === keyAtFirst ? 0 : PAUSE_MS);
    return () => clearTimeout(timer);
  }, [isWanted, key, keyAtFirst]);

  return {
    isAtHand,
    shown,
    /** What it was made from, which shows through while the new text is still to be written. */
    outdated: plain.data?.content,
    error: failure ?? (isAtHand && plain.error ? errorMessage(plain.error) : null),
    retry: () => void (isAtHand ? plain.refetch() : take(() => {})),
    /** Nobody waits any more for what was to be written by other options, which may take minutes. */
    startAnew: () => {
      setFailure(null);
      stopping.abort();
    },
    isBusy,
    take,
  };
}

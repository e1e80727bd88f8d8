/*
 * Compiles a node's source in an effect and keeps the outcome together with the source it was made
 * from.
 */
import { useEffect, useState } from 'react';
import { errorMessage } from '#shared/values/unknown-values.js';
import { compileNodeComponent } from './compile-node-component.js';

type Compiled = { source?: string; compiledCode?: string; error?: string };

/** Neither code nor an error until the newest source has been compiled. */
export function useCompiledComponent(source: string): Compiled {
  const [compiled, setCompiled] = useState<Compiled>({});
  useEffect(() => {
    // Belongs to one run of the effect; a slow compilation of an older source then cannot replace
    // a newer outcome.
    let isNewest = true;
    compileNodeComponent(source)
      .then((compiledCode) => ({ compiledCode }))
      .catch((error) => ({ error: errorMessage(error) }))
      .then((result) => isNewest && setCompiled({ source, ...result }));
    return () => {
      isNewest = false;
    };
  }, [source]);
  // Right after a change the state still holds the old outcome, which is withheld here.
  return compiled.source === source ? compiled : {};
}

import { useEffect, useRef, useState } from 'react';
import { explainFailure } from '#lib/server/explain-failure.js';
import { ASKED_AHEAD_MS } from '#lib/server/use-answer.js';
import { EmptyState, LoadingState } from '#lib/ui/states.js';
import { useLatest } from '#lib/ui/use-latest.js';
import type { ConversationTopic } from '#shared/memory/past-conversations.js';
import { useIdentity } from '../../lumora/identity/use-identity.js';
import type { ExplorerSource } from '../sources/memory-source.js';
import type { BeaconPlace, ExplorerScene, ExplorerSceneOptions } from './explorer-scene.js';
import { loadScene } from './load-map.js';

type ExplorerMapProps = Omit<ExplorerSceneOptions, 'sphere'> & {
  /** Null until all is known that its first picture shows. */
  sources: readonly ExplorerSource[] | null;
  topics: readonly ConversationTopic[];
  expandedSources: ReadonlySet<string>;
  beacon: BeaconPlace | null;
};

/** The scene. Whatever it shows and does is there as a list too, for those without 3-D or a mouse. */
export function ExplorerMap({ sources, topics, expandedSources, beacon, ...handlers }: ExplorerMapProps) {
  const host = useRef<HTMLDivElement>(null);
  const [scene, setScene] = useState<ExplorerScene | null>(null);
  const [isDrawn, setIsDrawn] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { identity, error: identityError } = useIdentity({ freshForMs: ASKED_AHEAD_MS });
  const sphere = identity?.sphere ?? null;
  // Her sun takes a moment to compute, so that is done once, when all is known of her.
  const isKnown = Boolean(identity ?? identityError);

  const latest = useLatest({ sphere, ...handlers });

  useEffect(() => {
    if (!isKnown) return;
    let isOver = false;
    let opened: ExplorerScene | null = null;
    loadScene()
      .then(({ createExplorerScene }) => {
        if (isOver || !host.current) return;
        opened = createExplorerScene(host.current, {
          sphere: latest.current.sphere,
          countFiles: (ray) => latest.current.countFiles(ray),
          onSourceClick: (name) => latest.current.onSourceClick(name),
          onTopicClick: (topic) => latest.current.onTopicClick(topic),
          onRayClick: (ray) => latest.current.onRayClick(ray),
          onFileClick: (ray, fileIndex) => latest.current.onFileClick(ray, fileIndex),
          onSkyClick: () => latest.current.onSkyClick(),
        });
        setScene(opened);
      })
      .catch((failure) => setError(tellFailure(failure)));
    return () => {
      isOver = true;
      opened?.close();
      setScene(null);
      setIsDrawn(false);
    };
  }, [isKnown]);

  const shownSphere = useRef(sphere);
  useEffect(() => {
    if (scene && sphere && sphere !== shownSphere.current) scene.dressSun(sphere);
    shownSphere.current = sphere;
  }, [scene, sphere]);
  useEffect(() => {
    if (!scene || !sources) return;
    let frame = 0;
    let isOver = false;
    scene
      .createSourceNodes(sources, topics)
      .then(() => {
        // The scene draws in that frame, too, and first.
        if (!isOver) frame = requestAnimationFrame(() => setIsDrawn(true));
      })
      .catch((failure) => setError(tellFailure(failure)));
    return () => {
      isOver = true;
      cancelAnimationFrame(frame);
    };
  }, [scene, sources, topics]);
  useEffect(() => scene?.syncExpandedSourceRays(expandedSources), [scene, expandedSources]);
  useEffect(() => scene?.placeBeacon(beacon), [scene, beacon]);

  return (
    <div className="relative isolate min-h-0 flex-1 overflow-hidden bg-[#0f1419]">
      <div ref={host} aria-hidden className="absolute inset-0" />
      {!isDrawn && (
        <div className="absolute inset-0 flex items-center justify-center">
          {error ? (
            <EmptyState
              title="The map cannot be drawn here"
              hint={`${error}\nThe list holds all the same.`}
            />
          ) : (
            <LoadingState label="Drawing the map…" />
          )}
        </div>
      )}
    </div>
  );
}

function tellFailure(failure: unknown): string {
  console.error('[3D Context Explorer] ❌ Scene initialization failed:', failure);
  return explainFailure(failure, 'Failed to initialize 3D scene');
}

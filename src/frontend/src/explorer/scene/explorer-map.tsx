import { useEffect, useRef, useState } from 'react';
import { loadCss2dRenderer, loadOrbitControls } from '#lib/scene/load-addons.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { EmptyState, LoadingState } from '#lib/ui/states.js';
import { useLatest } from '#lib/ui/use-latest.js';
import type { ConversationTopic } from '#shared/memory/past-conversations.js';
import { useIdentity } from '../../lumora/identity/use-identity.js';
import type { ExplorerSource } from '../sources/memory-source.js';
import type { BeaconPlace, ExplorerScene, ExplorerSceneOptions } from './explorer-scene.js';

type ExplorerMapProps = Omit<ExplorerSceneOptions, 'sphere'> & {
  sources: readonly ExplorerSource[];
  topics: readonly ConversationTopic[];
  expandedSources: ReadonlySet<string>;
  beacon: BeaconPlace | null;
};

const loadScene = () => import('./explorer-scene.js');

/** The scene. Whatever it shows and does is there as a list too, for those without 3-D or a mouse. */
export function ExplorerMap({ sources, topics, expandedSources, beacon, ...handlers }: ExplorerMapProps) {
  const host = useRef<HTMLDivElement>(null);
  const [scene, setScene] = useState<ExplorerScene | null>(null);
  const [error, setError] = useState<string | null>(null);
  const { identity, error: identityError } = useIdentity();
  const sphere = identity?.sphere ?? null;
  // Her sun takes a moment to compute, so that is done once, when all is known of her.
  const isKnown = Boolean(identity ?? identityError);

  const latest = useLatest({ sphere, ...handlers });

  useEffect(() => {
    // Meanwhile; and what the scene asks for by itself would have to wait for its first picture.
    for (const load of [loadScene, loadCss2dRenderer, loadOrbitControls]) load().catch(() => {});
  }, []);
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
      .catch((failure) => {
        console.error('[3D Context Explorer] ❌ Scene initialization failed:', failure);
        setError(explainFailure(failure, 'Failed to initialize 3D scene'));
      });
    return () => {
      isOver = true;
      opened?.close();
      setScene(null);
    };
  }, [isKnown]);

  const shownSphere = useRef(sphere);
  useEffect(() => {
    if (scene && sphere && sphere !== shownSphere.current) scene.dressSun(sphere);
    shownSphere.current = sphere;
  }, [scene, sphere]);
  useEffect(() => void scene?.createSourceNodes(sources, topics), [scene, sources, topics]);
  useEffect(() => scene?.syncExpandedSourceRays(expandedSources), [scene, expandedSources]);
  useEffect(() => scene?.placeBeacon(beacon), [scene, beacon]);

  return (
    <div className="relative isolate min-h-0 flex-1 overflow-hidden bg-[#0f1419]">
      <div ref={host} aria-hidden className="absolute inset-0" />
      {!scene && (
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

import { resolveCurrentAndNextGuideEntries } from '@qelvo/catalog';
import type { PlaybackSession } from '@qelvo/playback';
import { useLoaded } from '@qelvo/shell';
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { loadFullGuide, loadLiveGuide } from './loadGuide';
import {
  clampIndex,
  type GuideAnswer,
  resolvePlaybackEpgSelectedIndex,
  resolvePlaybackEpgTimeline,
  type Timeline,
} from './timeline';

export type ChannelGuide = ReturnType<typeof useChannelGuide>;

/**
 * Loads the current and next programme at the start and whenever a programme begins or ends, and the full guide each
 * time the panel opens.
 */
export function useChannelGuide({ id, isLive, sourceReference }: PlaybackSession, isPanelOpen: boolean) {
  const { playlistId } = sourceReference;
  const [onAirId, setOnAirId] = useState<string>();
  const loadLive = useCallback(() => loadLiveGuide(id, playlistId), [id, playlistId, onAirId]);
  const liveEntries = useLoaded(isLive ? loadLive : null, '[playback] guide not loaded').value ?? [];
  const onAir = resolveCurrentAndNextGuideEntries(liveEntries);
  useEffect(() => setOnAirId(onAir.current?.id), [onAir.current?.id]);
  const [timeline, setTimeline] = useState<Timeline>({ entries: [], index: 0 });
  const [hasAnswer, setHasAnswer] = useState(false);

  const commit = useEffectEvent((answer: GuideAnswer | null) => {
    setHasAnswer(true);
    // When the provider is too slow this time, the panel keeps the programmes from last time.
    if (!answer && timeline.entries.length > 0) return;
    const entries = resolvePlaybackEpgTimeline(answer, liveEntries);
    setTimeline({ entries, index: resolvePlaybackEpgSelectedIndex(timeline, entries) });
  });

  useEffect(() => {
    if (!isPanelOpen) return;
    let isCancelled = false;
    void loadFullGuide(id).then((answer) => isCancelled || commit(answer));
    return () => {
      isCancelled = true;
      setHasAnswer(false);
    };
  }, [id, isPanelOpen]);

  // During an import, `liveEntries` may arrive only after the guide on the screen was found to be empty.
  const canFillEmptyPanel = hasAnswer && timeline.entries.length === 0 && liveEntries.length > 0;
  useEffect(() => {
    if (canFillEmptyPanel) commit(null);
  }, [canFillEmptyPanel]);

  return {
    onAir,
    timeline,
    isLoading: !hasAnswer,
    step: (by: -1 | 1) =>
      setTimeline(({ entries, index }) => ({ entries, index: clampIndex(index + by, entries.length) })),
  };
}

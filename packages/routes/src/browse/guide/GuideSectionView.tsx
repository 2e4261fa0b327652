/*
 * Draws the guide section of the selected item in one of two forms. Collapsed, it takes the
 * current and next programme from the guides stored by item id. Expanded, it reads the timeline's
 * entries and shows one card for the selected programme above a button for each entry. The choice
 * of form and the selected programme's id are both kept in the `place` store, so a button only
 * updates that store and the card follows from it.
 */
import { resolveCurrentAndNextGuideEntries } from '@qelvo/catalog';
import type { Asset, GuideEntry } from '@qelvo/library';
import { Pill, useStore } from '@qelvo/shell';
import { GuideCard } from '../../cards/GuideCard';
import { LoadingIndicator } from '../../cards/LoadingIndicator';
import { formatGuideTimeRange } from '../../display/formatters';
import { selectSelectedItem } from '../selectors';
import { useBrowse, useBrowseInput, useBrowseValue } from '../useBrowse';
import { hasEnded, isAsset } from './channels';
import { resolveSelectedGuide } from './timeline';

interface ChannelProps {
  readonly channel: Asset;
}

/**
 * Stands in for the cards when there is no programme to show, and tells a guide that is still
 * loading from one that has ended without a result.
 */
function NoGuide({ isLoading }: { readonly isLoading: boolean }) {
  const t = useBrowseInput((input) => input.t);
  if (isLoading) return <LoadingIndicator message={t('tv.browse.loading.guide')} />;
  return <p className="tv-note">{t('tv.browse.guide.unavailable')}</p>;
}

function NowAndNext({ channel }: ChannelProps) {
  const t = useBrowseInput((input) => input.t);
  const { guidesByItemId, guideLoadState } = useStore(useBrowse().guide.state, (state) => state);
  // A channel without a stored guide counts as one with no entries, so both results are missing
  // and `NoGuide` is shown.
  const { current, next } = resolveCurrentAndNextGuideEntries(guidesByItemId.get(channel.id)?.entries ?? []);
  // The load state matters only when there is nothing to show. Programmes that are already there
  // stay visible during a reload.
  if (!current && !next) return <NoGuide isLoading={guideLoadState === 'loading'} />;
  return (
    <>
      {current && <GuideCard label={t('tv.browse.guide.current')} guide={current} isCurrent />}
      {next && <GuideCard label={t('tv.browse.guide.next')} guide={next} isCurrent={false} />}
    </>
  );
}

function Timeline({ channel }: ChannelProps) {
  const { guideTimeline, place } = useBrowse();
  const t = useBrowseInput((input) => input.t);
  const { guideTimelineEntries: entries, guideTimelineLoadState } = useStore(
    guideTimeline.state,
    (state) => state,
  );
  const selectedGuideId = useStore(place.state, (state) => state.selectedGuideId);
  // The stored id is resolved against the present entries, so the card shows an entry of this
  // list. Without a result, there are no rows either.
  const selected = resolveSelectedGuide(entries, selectedGuideId);
  if (!selected) return <NoGuide isLoading={guideTimelineLoadState === 'loading'} />;

  const { current, next } = resolveCurrentAndNextGuideEntries(entries);
  // Needs both an archive on the channel and a programme whose stop time has passed, so the
  // running programme never counts.
  const canCatchUp = (entry: GuideEntry) => channel.hasCatchup && hasEnded(entry);
  const resolveGuideLabel = (entry: GuideEntry) => {
    // Compares objects, not ids, so `current` and `next` must be the very elements of `entries`.
    // The null at the end leaves a row without a pill, while the card falls back to the section's
    // title.
    if (entry === current) return t('tv.browse.guide.current');
    if (entry === next) return t('tv.browse.guide.next');
    return canCatchUp(entry) ? t('tv.browse.guide.catchup') : null;
  };
  // Called on focus as well as on click, so moving through the rows with the keys already changes
  // the card.
  const select = ({ id }: GuideEntry) => place.update({ selectedGuideId: id });

  return (
    <>
      {canCatchUp(selected) && <Pill tone="accent">{t('Catch-Up available')}</Pill>}
      <GuideCard
        label={resolveGuideLabel(selected) ?? t('tv.browse.guide.section')}
        guide={selected}
        isCurrent={selected === current}
      />
      {entries.map((entry) => {
        const label = resolveGuideLabel(entry);
        return (
          <button
            key={entry.id}
            type="button"
            className={entry === selected ? 'tv-row is-selected' : 'tv-row'}
            onFocus={() => select(entry)}
            onClick={() => select(entry)}
          >
            {label && <Pill tone={entry === current ? 'accent' : 'muted'}>{label}</Pill>}
            <strong>{entry.title || '-'}</strong> <span>{formatGuideTimeRange(entry)}</span>
          </button>
        );
      })}
    </>
  );
}

/** The selected item's current and next programme. While the section is expanded, lists more programmes. */
export function GuideSectionView() {
  const t = useBrowseInput((input) => input.t);
  const item = useBrowseValue(selectSelectedItem);
  const isGuideExpanded = useStore(useBrowse().place.state, (state) => state.isGuideExpanded);
  // A series record or an empty selection has no channel guide, so the whole section is left out,
  // heading included.
  if (!isAsset(item)) return null;
  return (
    <section>
      <h2>{t('tv.browse.guide.section')}</h2>
      {isGuideExpanded ? <Timeline channel={item} /> : <NowAndNext channel={item} />}
    </section>
  );
}

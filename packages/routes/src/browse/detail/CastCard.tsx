import type { TmdbCastMember } from '@qelvo/catalog';
import { resolvePictureUrl } from '@qelvo/library';
import { useStore } from '@qelvo/shell';
import { useState } from 'react';
import { selectTitleExtrasOf } from '../tmdb/titleExtras';
import { useBrowse, useBrowseInput } from '../useBrowse';

export function CastCard({ itemId }: { readonly itemId: string }) {
  const t = useBrowseInput((input) => input.t);
  const cast = useStore(useBrowse().titleExtras.state, (state) => selectTitleExtrasOf(state, itemId).cast);
  return (
    <section className="app-shell__vod-detail-card">
      <h2>{t('tv.browse.detail.label.cast')}</h2>
      {cast.length === 0 ? (
        <p>{t('tv.browse.detail.empty.cast')}</p>
      ) : (
        <div className="app-shell__cast">
          {cast.map((member) => (
            <CastMember key={`${member.name}/${member.character}`} member={member} />
          ))}
        </div>
      )}
    </section>
  );
}

function CastMember({ member: { name, character, profileUrl } }: { readonly member: TmdbCastMember }) {
  const [hasFailed, setFailed] = useState(false);
  const photoUrl = !hasFailed && resolvePictureUrl(profileUrl);
  return (
    <div className="app-shell__cast-member">
      {photoUrl ? (
        <img
          className="app-shell__cast-photo"
          src={photoUrl}
          alt=""
          width={180}
          height={240}
          loading="lazy"
          decoding="async"
          onError={() => setFailed(true)}
        />
      ) : (
        <span className="app-shell__cast-photo" aria-hidden="true">
          {[...name][0]}
        </span>
      )}
      <div>
        <strong>{name}</strong>
        {character && <span>{character}</span>}
      </div>
    </div>
  );
}

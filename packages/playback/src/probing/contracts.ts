/** Times in milliseconds from the start of the media. The text has no markup, and LF between its lines. */
export interface SubtitleCue {
  readonly startMs: number;
  readonly endMs: number;
  readonly text: string;
}

/** A subtitle track that a file declares. Whether its text can be had is another matter. */
export interface DetectedSubtitleTrack {
  readonly index: number;
  readonly language: string | null;
  readonly label: string | null;
  readonly codec: string | null;
}

export interface MediaMetadataTrack {
  readonly type: 'Video' | 'Audio' | 'Text';
  readonly index: number;
  readonly language: string | null;
  readonly title: string | null;
  readonly codec: string | null;
}

/** A subtitle track of a file, with at least one cue. */
export interface ContainerSubtitleContent extends Omit<DetectedSubtitleTrack, 'index'> {
  readonly trackIndex: number;
  /** Made when it is first read. It keeps the text in memory until the reader revokes it. */
  readonly webvttBlobUrl: string;
  readonly webvttText: string;
  readonly cues: readonly SubtitleCue[];
  /** The cues are those of the whole file. */
  readonly complete: boolean;
}

export interface SubtitleExtractionStats {
  /** Counted from the file's start; reads at other places are not in it. */
  readonly bytesScanned: number;
  readonly complete: boolean;
  readonly foregroundBudgetBytes: number;
  readonly usedCueIndex: boolean;
  readonly fetchedClusterCount: number;
}

/** Without statistics when the extraction ended before it knew of any track. */
export type ContainerSubtitles = readonly ContainerSubtitleContent[] & Partial<SubtitleExtractionStats>;

export interface ExtractionOptions {
  readonly signal?: AbortSignal;
  /** Where only a few cues can be had, they are those near this time. */
  readonly preferredTimeMs?: number;
}

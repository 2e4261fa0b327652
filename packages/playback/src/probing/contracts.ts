/** Times in milliseconds from the start of the media. The text has no markup, and LF between its lines. */
export interface SubtitleCue {
  readonly startMs: number;
  readonly endMs: number;
  readonly text: string;
}

/** A subtitle track that a file declares. Its text can't always be read. */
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
  /**
   * The URL is created when this property is first read. The text then stays in memory until
   * `URL.revokeObjectURL` is called.
   */
  readonly webvttBlobUrl: string;
  readonly webvttText: string;
  readonly cues: readonly SubtitleCue[];
  /** True if `cues` holds all cues of the file, and not only those of the part that was read. */
  readonly complete: boolean;
}

export interface SubtitleExtractionStats {
  /** How far the file was read from its start. Reads at other positions don't count. */
  readonly bytesScanned: number;
  readonly complete: boolean;
  readonly foregroundBudgetBytes: number;
  readonly usedCueIndex: boolean;
  readonly fetchedClusterCount: number;
}

/** The statistics are missing if the extraction ended before it found a track. */
export type ContainerSubtitles = readonly ContainerSubtitleContent[] & Partial<SubtitleExtractionStats>;

export interface ExtractionOptions {
  readonly signal?: AbortSignal;
  /** When only a few cues can be read, those near this time are chosen. */
  readonly preferredTimeMs?: number;
}

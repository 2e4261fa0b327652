// Notices a playlist that names itself, which libmpv would fetch again and again, as fast as the server answers.
#pragma once

#include <string>
#include <string_view>

// The calls that note something answer true once: at the moment the loop is found.
class LoopGuard {
 public:
  bool found() const { return found_; }

  // A plain playlist has ended, and libmpv goes on with what it named.
  bool NotePlaylist() {
    opened_ = false;
    return Find(++playlists_ > kMostPlaylists);
  }

  // FFmpeg follows an HLS playlist by itself, and shows that only in the log: "Opening 'ADDRESS' for reading".
  bool NoteLog(std::string_view text) {
    if (opened_ || text.find("Opening '") == text.npos) return false;
    repeats_ = text == lastOpening_ ? repeats_ + 1 : 0;
    lastOpening_ = text;
    return Find(repeats_ > kMostRepeats);
  }

  // A stream was reached. From here on a live playlist is rightly fetched over and over.
  void NoteOpened() {
    opened_ = true;
    playlists_ = 0;
  }

 private:
  static constexpr int kMostPlaylists = 5, kMostRepeats = 30;

  bool Find(bool isLoop) {
    if (found_ || !isLoop) return false;
    return found_ = true;
  }

  bool found_ = false, opened_ = false;
  int playlists_ = 0, repeats_ = 0;
  std::string lastOpening_;
};

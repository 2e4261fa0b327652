// Notices when libmpv would go on and on without a picture: with a playlist that names itself, and with a film on an
// account that allows one connection. To reach another place in a film, libmpv opens the second before it closes the
// first; when the server refuses that, it asks again as fast as the server answers.
#pragma once

#include <string>
#include <string_view>
#include <utility>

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
  // Of the first address on a new connection it tells only the end: "Statistics: 71 bytes read, 0 seeks".
  bool NoteLog(std::string_view text) {
    // It would now read a Matroska film up to the place that is sought, which can take many minutes.
    if (opened_) return Find(seeking_ && refused_ && text.find("creating index until") != text.npos);
    if (text.find("Opening '") != text.npos) {
      repeats_ = std::exchange(lastOpening_, text) == text ? repeats_ + 1 : 0;
      openings_++;
    } else if (text.find(" bytes read, ") != text.npos && std::exchange(lastClosing_, text) == text) {
      repeats_++;
    }
    return Find(repeats_ > kMostRepeats || openings_ > kMostOpenings);
  }

  // The server refused another place of the film.
  bool NoteRefusal() {
    refused_ = true;
    return Find(!opened_ && ++repeats_ > kMostRepeats);
  }

  // A stream was reached. From here on a live playlist is rightly fetched over and over.
  void NoteOpened() {
    opened_ = true;
    playlists_ = repeats_ = openings_ = 0;
  }

  // From a seek until there is a picture again.
  void NoteSeek(bool seeking) { seeking_ = seeking; }

 private:
  static constexpr int kMostPlaylists = 5, kMostRepeats = 30;
  // For an address that gets a new token each time. A film in a hundred qualities and languages takes some 300.
  static constexpr int kMostOpenings = 800;

  bool Find(bool isLoop) {
    if (found_ || !isLoop) return false;
    return found_ = true;
  }

  bool found_ = false, opened_ = false, refused_ = false, seeking_ = false;
  int playlists_ = 0, repeats_ = 0, openings_ = 0;
  std::string lastOpening_, lastClosing_;
};

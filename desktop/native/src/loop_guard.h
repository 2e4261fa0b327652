// Notices when libmpv would load forever without a picture: because a playlist contains itself, because the
// parts of a channel are refused or have no video, or because the server refuses the second connection that
// libmpv opens for a seek.
#pragma once

#include <chrono>
#include <string>
#include <string_view>
#include <utility>

// `NotePlaylist`, `NoteLog` and `NoteRefusal` return true only once: at the moment when they find a loop.
class LoopGuard {
 public:
  bool found() const { return found_; }

  // Call this when libmpv has read a playlist other than HLS, such as an M3U list, and continues with its
  // entries.
  bool NotePlaylist() {
    opened_ = false;
    return Find(++playlists_ > kMostPlaylists);
  }

  // Call this with each line of libmpv's log. FFmpeg loads HLS playlists by itself, so only the log shows a
  // loop.
  bool NoteLog(std::string_view text) {
    // After a refused seek in a Matroska film, libmpv would read on to the wanted position for many minutes.
    if (opened_) return Find(seeking_ && refused_ && text.find("creating index until") != text.npos);
    // FFmpeg asks for the next part of an HLS stream. Of several playlists in one, it opens number 0 first.
    if (text.find("offset 0, playlist 0") != text.npos) {
      if (parts_++ == 0) firstPart_ = Clock::now();
      return Find(parts_ > kMostParts && Clock::now() - firstPart_ > kPartsLimit);
    }
    // When FFmpeg loads a playlist over a new connection, it logs no "Opening", only "bytes read".
    if (text.find("Opening '") != text.npos) {
      repeats_ = std::exchange(lastOpening_, text) == text ? repeats_ + 1 : 0;
      openings_++;
    } else if (text.find(" bytes read, ") != text.npos && std::exchange(lastClosing_, text) == text) {
      repeats_++;
    }
    return Find(repeats_ > kMostRepeats || openings_ > kMostOpenings);
  }

  // Call this when the server has refused a request for another part of the film.
  bool NoteRefusal() {
    refused_ = true;
    return Find(!opened_ && ++repeats_ > kMostRepeats);
  }

  // Call this when a stream has opened. After that, it is normal that a live playlist is loaded again and
  // again.
  void NoteOpened() {
    opened_ = true;
    playlists_ = repeats_ = openings_ = parts_ = 0;
  }

  // `seeking` is true from a seek until the next picture.
  void NoteSeek(bool seeking) { seeking_ = seeking; }

 private:
  using Clock = std::chrono::steady_clock;

  static constexpr int kMostPlaylists = 5, kMostRepeats = 30;
  // This limit finds a loop whose URL changes each time, for example by a new token. A film in a hundred
  // qualities and languages needs about 300 openings.
  static constexpr int kMostOpenings = 800;
  // A stream that works opens after at most five seconds of video. However slow the server is, these are in its first
  // five parts, unless the parts are shorter than a second. Because of such short parts, there is a time limit too.
  static constexpr int kMostParts = 5;
  static constexpr std::chrono::seconds kPartsLimit{10};

  bool Find(bool isLoop) {
    if (found_ || !isLoop) return false;
    return found_ = true;
  }

  bool found_ = false, opened_ = false, refused_ = false, seeking_ = false;
  int playlists_ = 0, repeats_ = 0, openings_ = 0, parts_ = 0;
  Clock::time_point firstPart_;
  std::string lastOpening_, lastClosing_;
};

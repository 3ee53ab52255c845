/*
 * Keeps a few offscreen boards, the one in use in front, and copies its picture to textures, the
 * window or memory. Begin() chooses the number of samples, then Use() finds or makes a matching
 * board and binds it; the copies of the picture take whichever board is in front, so Use() must
 * come first. Where many samples a pixel can't be scaled, read or converted, the picture goes
 * through the board's second framebuffer, which has one. Apart from CopyOfColors() and
 * CopyOfDepths(), the copying and reading leave other framebuffers bound, so drawing on needs
 * another Use().
 */
#include "engine/view/DrawingBoard.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <deque>
#include <string_view>

#include "engine/view/ViewSettings.h"

namespace engine {
namespace {

constexpr std::size_t kBoards = 4;  // that are kept

int samples = 4;  // of which each pixel is made

/// A texture that a part of a board is copied to, made when it is first needed.
struct Snapshot {
  // 0 means not made yet, which is what CopyOfColors() and CopyOfDepths() test.
  unsigned framebuffer = 0, texture = 0;
};

struct Board {
  int width, height, samples;
  bool isFine;
  // One to draw on and one for the finished picture.
  unsigned drawing, finished;
  unsigned buffers[3];  // colours and depths of the first, colours of the second
  Snapshot colors, depths;

  GLenum ColorFormat() const { return isFine ? GL_RGBA16F : GL_RGBA8; }
  // Snapshots take these same formats, since depths can only be blitted between equal ones.
  GLenum DepthFormat() const { return isFine ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT24; }
  GLenum DepthPlace() const { return isFine ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT; }
};

std::deque<Board> boards;  // the one in use comes first

/// The processor draws, which takes several times as long for smooth edges.
bool IsSlow() {
  // Asked once and kept, so the first call needs a current graphics context.
  static const bool isSlow = [] {
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name && std::string_view(name).find("llvmpipe") != std::string_view::npos;
  }();
  return isSlow;
}

bool HasExtension(std::string_view name) {
  const auto* all = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
  return all && std::string_view(all).find(name) != std::string_view::npos;
}

// Attaches to whichever framebuffer is bound, so the caller binds that first. With 0 samples it is
// an ordinary buffer.
unsigned Add(GLenum attachment, GLenum format, int samples, const Board& board) {
  unsigned buffer;
  glGenRenderbuffers(1, &buffer);
  glBindRenderbuffer(GL_RENDERBUFFER, buffer);
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, board.width, board.height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
  return buffer;
}

Board Make(int width, int height, int samples, bool isFine) {
  Board board{width, height, samples, isFine};
  glGenFramebuffers(1, &board.finished);
  glBindFramebuffer(GL_FRAMEBUFFER, board.finished);
  board.buffers[2] = Add(GL_COLOR_ATTACHMENT0, board.ColorFormat(), 0, board);
  glGenFramebuffers(1, &board.drawing);
  glBindFramebuffer(GL_FRAMEBUFFER, board.drawing);
  board.buffers[0] = Add(GL_COLOR_ATTACHMENT0, board.ColorFormat(), samples, board);
  board.buffers[1] = Add(board.DepthPlace(), board.DepthFormat(), samples, board);
  return board;
}

// The graphics library ignores the number 0, so snapshots that were never made need no test.
void Delete(const Board& board) {
  glDeleteFramebuffers(1, &board.drawing);
  glDeleteFramebuffers(1, &board.finished);
  glDeleteRenderbuffers(3, board.buffers);
  for (const Snapshot& snapshot : {board.colors, board.depths}) {
    glDeleteFramebuffers(1, &snapshot.framebuffer);
    glDeleteTextures(1, &snapshot.texture);
  }
}

// Both rectangles are the same, as blitting from several samples a pixel demands, and depths allow
// no filter but GL_NEAREST.
void Copy(unsigned from, unsigned to, GLbitfield part = GL_COLOR_BUFFER_BIT) {
  const int width = boards.front().width, height = boards.front().height;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, part, GL_NEAREST);
}

Snapshot MakeSnapshot(const Board& board, GLenum attachment, GLenum format, int filter) {
  Snapshot snapshot;
  glGenTextures(1, &snapshot.texture);
  // This replaces what was bound to the first texture unit, so whoever draws next has to bind its
  // own texture there again.
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, snapshot.texture);
  glTexStorage2D(GL_TEXTURE_2D, 1, format, board.width, board.height);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  glGenFramebuffers(1, &snapshot.framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, snapshot.framebuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D, snapshot.texture, 0);
  return snapshot;
}

// The copy leaves the snapshot bound. Binding the board again is what lets drawing go on.
unsigned Take(const Snapshot& snapshot, GLbitfield part) {
  Copy(boards.front().drawing, snapshot.framebuffer, part);
  glBindFramebuffer(GL_FRAMEBUFFER, boards.front().drawing);
  return snapshot.texture;
}

// One framebuffer serves all textures. The number returned stays the same, and it stands for the
// texture of the latest call only.
unsigned FramebufferOf(unsigned texture) {
  static const unsigned framebuffer = [] {
    unsigned made;
    glGenFramebuffers(1, &made);
    return made;
  }();
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  return framebuffer;
}

Picture ReadFrom(unsigned framebuffer, int width, int height) {
  Picture picture{width, height};
  picture.pixels.resize(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
  glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
  // RGBA bytes make each row a multiple of four long, so the default alignment adds no padding.
  // The lowest row comes first.
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
  return picture;
}

}  // namespace

void DrawingBoard::Begin(bool hurries) {
  const bool isWanted = ViewSettings::QualityLevel() >= ViewSettings::kSmoothEdges;
  // Counts for later calls of Use(). A hurry matters only if the processor draws: then it is 0,
  // else 4 if the quality level asks for smooth edges.
  samples = isWanted && !(hurries && IsSlow()) ? 4 : 0;
}

bool DrawingBoard::IsFine(const Texture* target) {
  static const bool canBe = HasExtension("EXT_color_buffer_float");
  return target && target->Format() == TextureFormat::RgbaHalf && canBe;
}

void DrawingBoard::Use(int width, int height, bool isFine) {
  // The number of samples is part of the match, so after Begin() changes it, a board of the same
  // size may still have to be made.
  const int wanted = isFine ? 0 : samples;  // not every driver smooths the edges of floats
  const auto known = std::ranges::find_if(boards, [&](const Board& board) {
    return board.width == width && board.height == height && board.samples == wanted &&
           board.isFine == isFine;
  });
  // A copy, because erasing destroys the element that was found. It takes the snapshots' numbers
  // along, so they are used again.
  const Board board = known == boards.end() ? Make(width, height, wanted, isFine) : *known;
  if (known != boards.end()) boards.erase(known);
  boards.push_front(board);
  // Each use moves a board to the front, so the last is the one unused for longest. A fifth one
  // pushes it out.
  if (boards.size() > kBoards) {
    Delete(boards.back());
    boards.pop_back();
  }
  glBindFramebuffer(GL_FRAMEBUFFER, board.drawing);
  glViewport(0, 0, width, height);
}

void DrawingBoard::CopyTo(unsigned texture) {
  Copy(boards.front().drawing, FramebufferOf(texture));
}

void DrawingBoard::CopyToWindow() {
  // Not in one step: the window may have other kinds of pixels.
  Copy(boards.front().drawing, boards.front().finished);
  Copy(boards.front().finished, 0);
}

bool DrawingBoard::CanCopyToSrgb() {
  static const bool can = HasExtension("EXT_sRGB_write_control");
  return can;
}

void DrawingBoard::CopyToDisplay(unsigned texture) {
  constexpr GLenum kConversion = 0x8DB9;  // GL_FRAMEBUFFER_SRGB_EXT
  // Otherwise values written to an sRGB texture would be encoded once more. It is switched on
  // again because that is its initial state, which other drawing may count on.
  if (CanCopyToSrgb()) glDisable(kConversion);
  Copy(boards.front().drawing, boards.front().finished);
  Copy(boards.front().finished, FramebufferOf(texture));
  if (CanCopyToSrgb()) glEnable(kConversion);
}

void DrawingBoard::FillWindow(int width, int height) {
  const Board& board = boards.front();
  // Blitting with several samples can't scale, so they are merged first.
  Copy(board.drawing, board.finished);
  // The largest part with the window's proportions, from the middle. A board of 800 by 600 and a
  // window of 400 by 400 give a part of 600 by 600 at x = 100, y = 0. The max() keeps a window
  // without height from dividing by zero.
  const int partWidth = std::min(board.width, board.height * width / std::max(height, 1));
  const int partHeight = std::min(board.height, board.width * height / std::max(width, 1));
  const int x = (board.width - partWidth) / 2, y = (board.height - partHeight) / 2;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, board.finished);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  glBlitFramebuffer(x, y, x + partWidth, y + partHeight, 0, 0, width, height, GL_COLOR_BUFFER_BIT,
                    GL_LINEAR);
}

Picture DrawingBoard::Read() {
  const Board& board = boards.front();
  // Pixels can't be read from a framebuffer with several samples.
  Copy(board.drawing, board.finished);
  return ReadFrom(board.finished, board.width, board.height);
}

unsigned DrawingBoard::CopyOfColors() {
  // A reference, so that the new snapshot stays with the kept board and the next call only fills
  // it again.
  Board& board = boards.front();
  if (!board.colors.texture) {
    board.colors = MakeSnapshot(board, GL_COLOR_ATTACHMENT0, board.ColorFormat(), GL_LINEAR);
  }
  return Take(board.colors, GL_COLOR_BUFFER_BIT);
}

unsigned DrawingBoard::CopyOfDepths() {
  Board& board = boards.front();
  if (!board.depths.texture) {
    // Depths read as plain values can't be filtered linearly: with GL_LINEAR the texture would
    // count as incomplete.
    board.depths = MakeSnapshot(board, board.DepthPlace(), board.DepthFormat(), GL_NEAREST);
  }
  return Take(board.depths, GL_DEPTH_BUFFER_BIT);
}

Picture DrawingBoard::Read(unsigned texture, int width, int height) {
  return ReadFrom(FramebufferOf(texture), width, height);
}

std::vector<Color> DrawingBoard::ReadFine(unsigned texture, int width, int height) {
  std::vector<Color> colors(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
  glBindFramebuffer(GL_READ_FRAMEBUFFER, FramebufferOf(texture));
  // Floats are written straight into the colours, four for each. The texture should hold floats
  // too, as reading others this way isn't generally allowed.
  glReadPixels(0, 0, width, height, GL_RGBA, GL_FLOAT, colors.data());
  return colors;
}

}  // namespace engine

-- The prologue: a film with subtitles, in a window that closes when it is over.
local Film = {}

local Video = CS.VideoHelp
local Dots, Screens, Texts = require "Demo.Dots", require "Demo.Screens", require "Demo.Texts"

local prepared = 1 -- other states: ended, failed
local subtitles = {{0.2, 2, "长夜将尽。"}, {2.2, 4.6, "天亮了，大军出发。"}} -- from, to, text

function Film.Play()
  local film, close
  film, close = Screens.OpenWindow("UI/film", function() close() end)
  for i, line in ipairs(subtitles) do
    film:GetComponent("VideoSubtitle"):AddSubtitleBlock(i, line[1], line[2], Texts.Get(line[3]))
  end
  Video._onPrepareUpdateEvent = function(state)
    if state ~= prepared then close() end
  end
  Video.SetDirectAudioVolume(film, Video.GetMusicSize())
  Video.PlayVideo(film, "Films/dawn")
  Dots.Set("Film", 0)
end

function Film.Start()
  Dots.Set("Film", 1)
end

return Film

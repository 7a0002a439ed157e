namespace DefProto;

/// <summary>A peer announced a frame that is longer than this end takes.</summary>
public sealed class FrameTooLongException(long length) : IOException($"A frame of {length} bytes is longer than allowed.");

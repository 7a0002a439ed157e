namespace DefProto;

/// <summary>The other side has announced a message that is longer than allowed.</summary>
public sealed class FrameTooLongException(long length) : IOException($"A frame of {length} bytes is longer than allowed.");

namespace DefProto;

/// <summary>Thrown if the other side announces a message that is longer than allowed.</summary>
public sealed class FrameTooLongException(long length) : IOException($"A frame of {length} bytes is longer than allowed.");

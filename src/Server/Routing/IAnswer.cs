using Google.Protobuf;

namespace Server;

/// <summary>An answer of whatever type.</summary>
internal interface IAnswer
{
    IMessage? Reply { get; }

    Refusal? Refusal { get; }
}

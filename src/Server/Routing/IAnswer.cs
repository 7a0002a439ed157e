using Google.Protobuf;

namespace Server;

/// <summary>Gives access to an <see cref="Answer{TReply}"/> when the type of the reply isn't known.</summary>
internal interface IAnswer
{
    IMessage? Reply { get; }

    Refusal? Refusal { get; }
}

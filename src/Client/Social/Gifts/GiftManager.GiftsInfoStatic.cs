namespace Client;

public sealed partial class GiftManager
{
    /// <summary>The server's gifts with their prices. They outlast a change of scene.</summary>
    public sealed class GiftsInfoStatic : IClearable
    {
        public Dictionary<int, DefProto.Gift> gifts_proto { get; } = [];

        public bool HasCleared() => gifts_proto.Count == 0;

        public void Clear() => gifts_proto.Clear();
    }
}

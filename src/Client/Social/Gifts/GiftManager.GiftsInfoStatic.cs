namespace Client;

public sealed partial class GiftManager
{
    /// <summary>The gifts that the server sells, with their prices. They are kept when the player changes scenes.</summary>
    public sealed class GiftsInfoStatic : IClearable
    {
        public Dictionary<int, DefProto.Gift> gifts_proto { get; } = [];

        public bool HasCleared() => gifts_proto.Count == 0;

        public void Clear() => gifts_proto.Clear();
    }
}

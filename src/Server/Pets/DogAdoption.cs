using DefProto;

namespace Server;

/// <summary>A dog that one partner wants to adopt, with both partners' answers.</summary>
internal sealed class DogAdoption(PetAspect dog)
{
    public PetAspect Dog => dog;

    public HashSet<long> AgreedUids { get; } = [];

    public Dictionary<long, string> NamesByUid { get; } = [];
}

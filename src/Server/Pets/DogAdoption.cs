using DefProto;

namespace Server;

/// <summary>A dog that one partner has proposed, and what both say to it.</summary>
internal sealed class DogAdoption(PetAspect dog)
{
    public PetAspect Dog => dog;

    public HashSet<long> Agreed { get; } = [];

    public Dictionary<long, string> Names { get; } = [];
}

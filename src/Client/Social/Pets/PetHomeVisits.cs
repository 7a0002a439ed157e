namespace Client;

/// <summary>What is told of visits to the dog's home only once.</summary>
public sealed class PetHomeVisits : Singleton<PetHomeVisits>, IOnClear
{
    public bool HasToldOfPartner { get; set; }

    public void OnClear() { }
}

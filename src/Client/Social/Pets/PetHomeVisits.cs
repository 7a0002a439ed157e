namespace Client;

/// <summary>Remembers whether a joint visit of both partners to the dog's home has been reported for the usage statistics.</summary>
public sealed class PetHomeVisits : Singleton<PetHomeVisits>, IOnClear
{
    public bool IsPartnerVisitReported { get; set; }

    public void OnClear() { }
}

namespace Client;

/// <summary>Remembers that a visit with the partner is already in the usage statistics, so that it counts only once per session.</summary>
public sealed class PetHomeVisits : Singleton<PetHomeVisits>, IOnClear
{
    public bool IsPartnerVisitReported { get; set; }

    public void OnClear() { }
}

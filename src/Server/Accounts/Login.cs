namespace Server;

/// <summary>A name and a secret that together open an account.</summary>
public readonly record struct Login(string Name, string Secret);
